import { giveCommentsLooks, isOfComment } from '../comments/file/lookForPrint';
import { giveLinksLooks } from '../comments/giveLinksLooks';
import { isPrinted } from '../content/annotationDrawings';
import { fieldsOnly as leaveFieldsOnly } from '../forms/answers/fieldsOnly';
import { giveAnswersLooks } from '../forms/answers/giveAnswersLooks';
import { settleForPrint } from '../layers/settleForPrint';
import { removeAnnotations } from '../pdf/annotations';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';

export interface PrintedParts {
  comments: boolean;
  /** Only the answers, for a form that is there on paper already. */
  fieldsOnly: boolean;
}

/**
 * Makes of an opened document what a print of it shows, in place: what isn't printed goes, and comments and answers that
 * left their look to the readers get one. Its pages are not ready before `preparePages`.
 */
export async function preparePrint(doc: PDFDocument, { fieldsOnly }: PrintedParts) {
  settleForPrint(doc);
  await giveAnswersLooks(doc, isPrinted);
  if (fieldsOnly) leaveFieldsOnly(doc);
}

/** To read the annotations of thousands takes a second, and a preview shows a few. It does no harm to do it again. */
export async function preparePages(
  doc: PDFDocument,
  pages: readonly PDFPage[],
  { comments, fieldsOnly }: PrintedParts,
) {
  if (!fieldsOnly) {
    giveLinksLooks(doc, pages);
    if (comments) await giveCommentsLooks(doc, pages);
    else for (const page of pages) removeAnnotations(page, ({ dict }) => isOfComment(dict));
  }
  // Fonts become objects only now.
  await doc.flush();
}
