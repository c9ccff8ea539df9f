import type { Point } from '../../../core/document/geometry';
import { createHistory } from '../../../core/document/history';
import type { TextBlock } from '../../../core/text/textBlocks';
import { isUnreadableText } from '../../../core/text/unreadableText';
import { t } from '../../i18n';
import { editOf, makeEdit } from '../../pdf/pageEditing';
import { documentState } from '../../state/document';
import { selectOnPage } from '../../state/selection';
import { setStatus } from '../../state/status';
import { applyEdit, chosenParagraph, textEditing } from '../../state/textEditing';
import { finishTyping } from '../../state/typing';
import type { AppWindow } from '../../window/appWindow';
import { paragraphRibbon } from './paragraphRibbon';

export function selectParagraph(app: AppWindow, pageId: string, block: TextBlock) {
  app.set(textEditing, { chosen: block, ribbon: paragraphRibbon });
  selectOnPage(app, 'textBlock', { pageId, key: block.key });
}

/**
 * With the caret where the pointer has `pressed` it, in pixels from the page's corner, else at its end. One that was
 * deleted comes back, selected: it is rewritten, or stays as it was printed.
 */
export function openParagraph(app: AppWindow, pageId: string, block: TextBlock, pressed?: Point) {
  finishTyping(app);
  selectParagraph(app, pageId, block);
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const before = page && editOf(page, block);
  if (!before && isUnreadableText(block.flowText)) {
    const reason = t('Ce texte ne peut pas être modifié : le PDF en contient le dessin, mais pas les lettres.');
    app.set(textEditing, { pendingOpen: null });
    return setStatus(app, reason);
  }
  const isDeleted = before?.text === '';
  const edit = makeEdit(block, before, isDeleted ? { text: block.flowText } : {});
  const end = edit.text.length;
  const history = createHistory({ edit, selected: [isDeleted ? 0 : end, end] as const });
  app.set(textEditing, { typed: { pageId, block, history, ...(!isDeleted && { pressed }) }, pendingOpen: null });
}

/** The one that is selected. It can be brought back where it stood. */
export function deleteParagraph(app: AppWindow) {
  const { pageId, block, edit } = app.get(chosenParagraph) ?? {};
  if (pageId && block) applyEdit(app, pageId, block, makeEdit(block, edit, { text: '', charStyles: undefined }));
}
