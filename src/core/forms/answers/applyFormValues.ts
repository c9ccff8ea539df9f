import { annotations } from '../../pdf/annotations';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { boxesOf } from '../file/boxes';
import { formOf } from '../file/fieldTree';
import { formFields } from '../file/formFields';
import { readFacts } from '../file/readField';
import type { FormValues } from '../formValue';
import { addMissingLooks } from './addMissingLooks';
import { answerFonts } from './answerFonts';
import { answerPens } from './answerPen';
import { writeAnswers } from './writeAnswers';

/**
 * Fills in the form of a document that is being built. Gives the names of the fields that refuse their answer. On the
 * `undrawn` pages, readers were to draw the fields and are not asked to any more. An accessible document has all fonts that
 * its answers need.
 */
export async function applyFormValues(
  out: PDFDocument,
  formValues: FormValues,
  onMissing?: (letter: string) => void,
  undrawn: readonly PDFPage[] = [],
  isAccessible = false,
): Promise<string[]> {
  if (Object.keys(formValues).length + undrawn.length === 0) return [];
  const fields = formFields(out);
  const there = new Set(undrawn.flatMap(annotations).map(({ dict }) => dict));
  const toDraw = fields.filter(({ widgets }) => widgets.some(({ dict }) => there.has(dict)));
  const own = toDraw.map(field => [field.name, readFacts(field, boxesOf(field)).value]);
  const fontsFor = await answerFonts(out, fields, { ...Object.fromEntries(own), ...formValues }, onMissing);
  const unusable = isAccessible ? await fontsToReplace(out) : undefined;
  const penFor = answerPens(formOf(out), fontsFor, unusable);
  const failed = writeAnswers(out, fields, formValues, penFor);
  if (toDraw.length) addMissingLooks(toDraw, formOf(out), penFor, true);
  return failed;
}

/** Loaded for the few documents that need it. */
async function fontsToReplace(out: PDFDocument) {
  const { unknownFormFonts } = await import('../../systemFonts/embedMissingFonts');
  return unknownFormFonts(out);
}
