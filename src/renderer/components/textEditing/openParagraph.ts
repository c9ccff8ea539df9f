import type { Point } from '../../../core/document/geometry';
import { createHistory } from '../../../core/document/history';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { ScanBlock } from '../../../core/text/scans/scanBlock';
import type { TextBlock } from '../../../core/text/textBlocks';
import { isUnreadableText } from '../../../core/text/unreadableText';
import { t } from '../../i18n';
import { editOf, makeEdit } from '../../pdf/pageEditing';
import { documentState } from '../../state/document';
import { selectOnPage } from '../../state/selection';
import { setStatus } from '../../state/status';
import { applyEdit, chosenParagraph, type TypedParagraph, textEditing } from '../../state/textEditing';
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
  begin(app, pageId, block, makeEdit(block, before, {}), { pressed });
}

/** The same for one that was read on the picture of the page. It can be corrected, and nothing else. */
export function openScanned(app: AppWindow, pageId: string, { block, scan }: ScanBlock, pressed?: Point) {
  finishTyping(app);
  selectOnPage(app, 'textBlock', null);
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const before = page && editOf(page, block);
  const notice = before
    ? undefined
    : t('Texte lu sur le scan : vérifiez-le. Le bloc sera réécrit dans la même police, à la même place.');
  begin(app, pageId, block, makeEdit(block, before, { scan }), { pressed, notice });
}

function begin(
  app: AppWindow,
  pageId: string,
  block: TextBlock,
  edit: TextEdit,
  { pressed, notice }: Pick<TypedParagraph, 'pressed' | 'notice'>,
) {
  const isDeleted = edit.text === '';
  const text = isDeleted ? block.flowText : edit.text;
  const selected = [isDeleted ? 0 : text.length, text.length] as const;
  const history = createHistory({ edit: { ...edit, text }, selected });
  const typed = { pageId, block, history, notice, ...(!isDeleted && { pressed }) };
  app.set(textEditing, { typed, pendingOpen: null });
}

/** The one that is selected. It can be brought back where it stood. */
export function deleteParagraph(app: AppWindow) {
  const { pageId, block, edit } = app.get(chosenParagraph) ?? {};
  if (pageId && block) applyEdit(app, pageId, block, makeEdit(block, edit, { text: '', charStyles: undefined }));
}
