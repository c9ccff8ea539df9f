import { giveCommentsLooks, isOfComment } from '../comments/file/lookForPrint';
import { addMissingLooks } from '../forms/answers/addMissingLooks';
import { answerFonts } from '../forms/answers/answerFonts';
import { answerPens } from '../forms/answers/answerPen';
import { fieldsOnly as leaveFieldsOnly } from '../forms/answers/fieldsOnly';
import { boxesOf } from '../forms/file/boxes';
import { formOf } from '../forms/file/fieldTree';
import { formFields, type WidgetOfField } from '../forms/file/formFields';
import { readFacts } from '../forms/file/readField';
import { settleForPrint } from '../layers/settleForPrint';
import { giveLinksLooks } from '../links/giveLinksLooks';
import { isPrinted } from '../pdf/annotationDrawings';
import { removeAnnotations } from '../pdf/annotations';
import { deleteEntries, dictAt, flagAt, objectAt } from '../pdf/objects';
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
  await giveAnswersLooks(doc);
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

/** Also where the form leaves all its fields to the readers, which from now on is not so. */
async function giveAnswersLooks(doc: PDFDocument) {
  const form = formOf(doc);
  const areUndrawn = flagAt(form, 'NeedAppearances');
  const lacksLook = ({ dict }: WidgetOfField) => isPrinted(dict) && !objectAt(dictAt(dict, 'AP'), 'N');
  const fields = form ? formFields(doc).filter(({ widgets }) => areUndrawn || widgets.some(lacksLook)) : [];
  if (fields.length === 0) return;
  const values = fields.map(field => [field.name, readFacts(field, boxesOf(field)).value]);
  const fontsFor = await answerFonts(doc, fields, Object.fromEntries(values));
  addMissingLooks(fields, form, answerPens(form, fontsFor));
  deleteEntries(form, 'NeedAppearances');
}
