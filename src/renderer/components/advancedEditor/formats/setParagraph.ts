import type { EditStyle, TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { type EditorDialog, editorUi, say } from '../../../state/advancedEditor/editorUi';
import type { AppWindow } from '../../../window/appWindow';
import type { Rewritten } from '../../textEditing/typeParagraph';
import { restyled } from '../../textEditing/typeParagraph';
import { changeParagraph } from '../target';
import { presentParagraph } from './presentParagraph';

export const sayWhatToDo = (app: AppWindow) => say(app, t('Cliquez d’abord dans un paragraphe.'));

/** One step for the paragraph that commands act on. Without one, the user hears what to do. */
export function rewriteParagraph(
  app: AppWindow,
  rewrite: (edit: TextEdit, block: TextBlock) => TextEdit,
  more?: Rewritten,
) {
  if (!changeParagraph(app, rewrite, more)) sayWhatToDo(app);
}

/** What is undefined is again as the page has it. */
export const setParagraph = (app: AppWindow, patch: EditStyle) =>
  rewriteParagraph(app, (edit, block) => restyled(block, edit, patch));

/** Of the ribbon's buttons, in points. */
export const INDENT_STEP = 18;
export const MOST_INDENT = 200;

export function indentBy(app: AppWindow, points: number) {
  const { indent = 0 } = app.get(presentParagraph)?.edit.style ?? {};
  setParagraph(app, { indent: clamp(indent + points, 0, Math.max(MOST_INDENT, indent)) || undefined });
}

/** A dialog for the paragraph, which needs one. */
export const openFor = (dialog: EditorDialog) => (app: AppWindow) =>
  app.get(presentParagraph) ? app.set(editorUi, { dialog }) : sayWhatToDo(app);
