import { giveCommentsLooks, isOfComment } from '../comments/file/lookForPrint';
import { applyFormValues } from '../forms/answers/applyFormValues';
import { fieldsOnly as leaveFieldsOnly } from '../forms/answers/fieldsOnly';
import { formOf } from '../forms/file/fieldTree';
import { settleForPrint } from '../layers/settleForPrint';
import { isPrinted } from '../pdf/annotationDrawings';
import { annotations, removeAnnotations } from '../pdf/annotations';
import { dictAt, flagAt, nameAt, objectAt } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';

export interface PrintedParts {
  comments: boolean;
  /** Only the answers, for a form that is there on paper already. */
  fieldsOnly: boolean;
}

/**
 * Makes of an opened document what a print of it shows, in place: what isn't printed goes, and comments and answers that
 * left their look to the readers get one.
 */
export async function preparePrint(doc: PDFDocument, { comments, fieldsOnly }: PrintedParts) {
  settleForPrint(doc);
  await giveAnswersLooks(doc);
  if (fieldsOnly) leaveFieldsOnly(doc);
  else if (comments) await giveCommentsLooks(doc);
  else for (const page of doc.getPages()) removeAnnotations(page, ({ dict }) => isOfComment(dict));
  // Fonts become objects only now.
  await doc.flush();
}

function giveAnswersLooks(doc: PDFDocument) {
  const form = formOf(doc);
  const isUndrawn = (dict: PDFDict) =>
    nameAt(dict, 'Subtype') === 'Widget' && isPrinted(dict) && !objectAt(dictAt(dict, 'AP'), 'N');
  const areAllUndrawn = flagAt(form, 'NeedAppearances');
  const undrawn = form
    ? doc.getPages().filter(page => areAllUndrawn || annotations(page).some(({ dict }) => isUndrawn(dict)))
    : [];
  return applyFormValues(doc, {}, undefined, undrawn);
}
