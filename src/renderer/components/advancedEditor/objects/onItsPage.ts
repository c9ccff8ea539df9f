import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { keptAbove, newlyCovers } from '../../../../core/advancedEditor/additions/placeBox';
import { grownText } from '../../../../core/advancedEditor/layout/boxObjects';
import type { TypedBoxKind } from '../../../../core/advancedEditor/layout/typedPart';
import { t } from '../../../i18n';
import { say } from '../../../state/advancedEditor/editorUi';
import type { AppWindow } from '../../../window/appWindow';
import { lookAt } from './lookAt';

export const COVERS_TEXT = t(
  'La page n’a pas de place libre ici : la zone couvre du texte. « Repousser le texte », dans l’onglet « Zone de texte », lui fait de la place.',
);

/**
 * What has grown stays on its page and above the footer, by going up. What the page makes room for goes on on the next one.
 */
export function onItsPage<Box extends ExtraBox>(app: AppWindow, before: ExtraBox, box: Box): Box {
  if (box.push || box.stood || box.height <= before.height) return box;
  const look = lookAt(app, box.page);
  if (!look) return box;
  const texts = look.texts.map(({ rect }) => rect);
  const kept = keptAbove(before, box, look.sheet, texts);
  if (kept.y + kept.height > look.sheet.height)
    say(app, t('Ce texte est trop long pour la page : élargissez sa zone, ou raccourcissez-le.'));
  return kept;
}

/** The same while it is typed: before it goes up over a text, it becomes as wide as the text of the page. */
export function typedOnItsPage(app: AppWindow, before: TypedBoxKind, box: TypedBoxKind): TypedBoxKind {
  const kept = onItsPage(app, before, box);
  const texts = kept.y < box.y ? (lookAt(app, box.page)?.texts.map(({ rect }) => rect) ?? []) : [];
  if (box.kind !== 'text' || !newlyCovers(before, kept, texts)) return kept;
  const width = Math.round(Math.max(...texts.map(([, , right]) => right)) - box.x);
  const wider = width > box.width && onItsPage(app, before, grownText({ ...box, width, height: before.height }));
  if (wider && !newlyCovers(before, wider, texts)) return wider;
  say(app, COVERS_TEXT);
  return kept;
}
