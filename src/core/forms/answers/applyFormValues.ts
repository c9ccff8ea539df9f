import type { PDFDocument } from '../../pdf/pdflib';
import { formFields } from '../file/formFields';
import type { FormValues } from '../formValue';
import { answerFonts } from './answerFonts';
import { writeAnswers } from './writeAnswers';

/** Fills in the form of a document that is being built. Gives the names of the fields that refuse their answer. */
export async function applyFormValues(
  out: PDFDocument,
  formValues: FormValues,
  onMissing?: (letter: string) => void,
): Promise<string[]> {
  if (Object.keys(formValues).length === 0) return [];
  const fields = formFields(out);
  return writeAnswers(out, fields, formValues, await answerFonts(out, fields, formValues, onMissing));
}
