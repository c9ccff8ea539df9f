import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { keptAbove } from '../../../../core/advancedEditor/additions/placeBox';
import { t } from '../../../i18n';
import { say } from '../../../state/advancedEditor/editorUi';
import type { AppWindow } from '../../../window/appWindow';
import { lookAt } from './lookAt';

/**
 * What has grown stays on its page and above the footer, by going up. What the page makes room for goes on on the next one.
 */
export function onItsPage<Box extends ExtraBox>(app: AppWindow, before: ExtraBox, box: Box): Box {
  if (box.push || box.stood || box.height <= before.height) return box;
  const look = lookAt(app, box.page);
  if (!look) return box;
  const kept = keptAbove(
    before,
    box,
    look.sheet,
    look.texts.map(({ rect }) => rect),
  );
  if (kept.y + kept.height > look.sheet.height)
    say(app, t('Ce texte est trop long pour la page : élargissez sa zone, ou raccourcissez-le.'));
  return kept;
}
