import type { PDFDocument } from '../../pdf/pdflib';
import { createFontsFor } from '../../systemFonts/fontsFor';
import { foreignLetters } from '../../systemFonts/foreignLetters';
import { letterFonts } from '../../systemFonts/systemFonts';
import type { FieldOfForm } from '../file/formFields';
import { optionsOf } from '../file/readField';
import { answerAt, type FormValues } from '../formValue';

/** The fonts for what answers show and the fields' own fonts lack. `onMissing` hears of letters that no font has. */
export async function answerFonts(
  doc: PDFDocument,
  fields: readonly FieldOfForm[],
  values: FormValues,
  onMissing?: (letter: string) => void,
) {
  const texts = fields.flatMap(({ name, dict }) => {
    const value = answerAt(values, name);
    return typeof value === 'object' || typeof value === 'string'
      ? [value, ...optionsOf(dict).map(({ label }) => label)].flat()
      : [];
  });
  const text = texts.join(' ');
  const letters = foreignLetters([{ text, font: { bold: false, italic: false } }]);
  return createFontsFor(doc, await letterFonts(letters), onMissing);
}
