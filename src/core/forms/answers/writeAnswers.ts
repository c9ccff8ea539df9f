import type { PDFDocument } from '../../pdf/pdflib';
import type { FontsFor } from '../../systemFonts/fontsFor';
import type { FieldOfForm } from '../file/formFields';
import type { FormValues } from '../formValue';

/**
 * Writes answers into the fields of a document, with the pictures that other readers show of them. Gives the names of
 * those that could not be filled in.
 */
export async function writeAnswers(
  _out: PDFDocument,
  _fields: readonly FieldOfForm[],
  _values: FormValues,
  _fontsFor: FontsFor,
): Promise<string[]> {
  throw new Error('not there yet');
}
