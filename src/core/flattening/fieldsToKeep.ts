import { boxesOf } from '../forms/file/boxes';
import { type FieldOfForm, formFields } from '../forms/file/formFields';
import { readFacts } from '../forms/file/readField';
import { isEmptyAnswer } from '../forms/formValue';
import { nameAt, objectAt } from '../pdf/objects';
import { rectOf } from '../pdf/pageBoxes';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';

/**
 * The fields whose answers their pages can't show: they have refused them, and are among the `failed`, or one of their
 * widgets is among the `undrawn`.
 */
export function fieldsToKeep(doc: PDFDocument, failed: readonly string[], undrawn: ReadonlySet<PDFDict>) {
  const missing = new Set([...undrawn].filter(hasPlace));
  if (failed.length + missing.size === 0) return [];
  const isUnseen = (field: FieldOfForm) =>
    field.widgets.some(({ dict }) => missing.has(dict)) && !isEmptyAnswer(readFacts(field, boxesOf(field)).value);
  // A field that is on no page goes with the others.
  return formFields(doc).filter(field => field.widgets.length > 0 && (failed.includes(field.name) || isUnseen(field)));
}

/** Without one, nobody has ever seen the answer. The box that is not on has none. */
function hasPlace(widget: PDFDict) {
  const [x1, y1, x2, y2] = rectOf(objectAt(widget, 'Rect')) ?? [0, 0, 0, 0];
  return x1 !== x2 && y1 !== y2 && nameAt(widget, 'AS') !== 'Off';
}
