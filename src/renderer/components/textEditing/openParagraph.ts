import { createHistory } from '../../../core/document/history';
import type { PageRef } from '../../../core/document/pageRef';
import type { Point } from '../../../core/geometry/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import type { OcrWord } from '../../../core/text/ocrWord';
import type { ScanBlock } from '../../../core/text/scans/scanBlock';
import { isUnreadableText, recognizedBlockText } from '../../../core/text/unreadableText';
import { t } from '../../i18n';
import { editOf, makeEdit } from '../../pdf/editing/pageEditing';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { DocumentSource } from '../../pdf/opening/source';
import { documentState, sourceLookup } from '../../state/document/document';
import { shownEditor } from '../../state/frame/frame';
import { setNotice } from '../../state/frame/status';
import { ocrLanguage } from '../../state/ocr/ocr';
import { selectOnPage } from '../../state/selection';
import { applyEdit, chosenParagraph, type TypedParagraph, textEditing } from '../../state/typing/textEditing';
import { finishTyping } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { paragraphRibbon } from './paragraphRibbon';

export function selectParagraph(app: AppWindow, pageId: string, block: TextBlock) {
  app.set(textEditing, { chosen: block, ribbon: paragraphRibbon });
  selectOnPage(app, 'textBlock', { pageId, key: block.key });
}

/**
 * With the caret where the pointer has `pressed` it, in pixels from the page's corner, else at its end. One that was
 * deleted offers its old text, selected, to be restored or rewritten; it is empty in the advanced editor.
 */
export function openParagraph(app: AppWindow, pageId: string, block: TextBlock, pressed?: Point) {
  finishTyping(app);
  selectParagraph(app, pageId, block);
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const before = page && editOf(page, block);
  if (page && !before && isUnreadableText(block.flowText)) return void openUnreadable(app, page, block, pressed);
  const pushes = app.get(shownEditor) ? true : before?.pushes;
  begin(app, pageId, block, makeEdit(block, before, { pushes }), { pressed });
}

/** The file has the drawing of its letters only: what they are is recognised on the page's picture. */
async function openUnreadable(app: AppWindow, page: PageRef, block: TextBlock, pressed: Point | undefined) {
  const awaited = { pageId: page.id, block };
  app.set(textEditing, { awaited, pendingOpen: null });
  const source = app.get(sourceLookup)(page.sourceId) as DocumentSource;
  const { language } = app.get(ocrLanguage);
  const words = await import('../../pdf/ocr/wordsOnPicture')
    .then(({ wordsOnPicture }) => wordsOnPicture(page, source, language))
    .catch((error): readonly OcrWord[] => {
      console.error(error);
      if (app.get(textEditing).awaited === awaited)
        setNotice(app, t('Le texte de la page n’a pas pu être lu : {error}', { error: describeLoadError(error) }));
      return [];
    });
  // Something else has been opened, or another tool chosen.
  if (app.get(textEditing).awaited !== awaited) return;
  const offered = makeEdit(block, undefined, { text: recognizedBlockText(block, words) ?? '' });
  const notice = offered.text
    ? t('Texte reconnu à partir de l’image : ce PDF ne contient pas ses lettres. Vérifiez-le avant de valider.')
    : t('Aucun texte reconnu');
  begin(app, page.id, block, offered, { notice, offered, pressed });
}

/** Opens a paragraph that was read on the picture of the page. It can be corrected, and nothing else. */
export function openScanned(app: AppWindow, pageId: string, { block, scan }: ScanBlock, pressed?: Point) {
  finishTyping(app);
  selectOnPage(app, 'textBlock', null);
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const before = page && editOf(page, block);
  const notice = before
    ? undefined
    : t(
        'Texte lu sur le scan : vérifiez-le. Le bloc sera réécrit dans la même police, à la même place. L’ancien texte quitte l’image à l’enregistrement.',
      );
  begin(app, pageId, block, makeEdit(block, before, { scan }), { pressed, notice });
}

function begin(
  app: AppWindow,
  pageId: string,
  block: TextBlock,
  edit: TextEdit,
  how: Pick<TypedParagraph, 'pressed' | 'notice' | 'offered'>,
) {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const before = page && editOf(page, block);
  const isDeleted = before?.text === '' && !app.get(shownEditor);
  const text = isDeleted ? block.flowText : edit.text;
  const selected = [isDeleted ? 0 : text.length, text.length] as const;
  const history = createHistory({ edit: { ...edit, text }, selected });
  const notice = t('Ce texte reste supprimé tant que vous n’y changez rien. Ctrl + Entrée le rétablit.');
  const typed = { pageId, block, history, ...how, ...(isDeleted && { deleted: before, notice, pressed: undefined }) };
  app.set(textEditing, { typed, awaited: null, pendingOpen: null });
}

/** The one that is selected. It can be brought back where it stood. */
export function deleteParagraph(app: AppWindow) {
  const { pageId, block, edit } = app.get(chosenParagraph) ?? {};
  if (pageId && block) applyEdit(app, pageId, block, makeEdit(block, edit, { text: '', charStyles: undefined }));
}
