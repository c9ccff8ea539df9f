import { objectAt } from './objects';
import { rectOf } from './pageBoxes';
import type { PDFDict } from './pdflib';

/** For what has to have a picture and shows nothing. */
export function emptyLook(annotation: PDFDict) {
  const [left, bottom, right, top] = rectOf(objectAt(annotation, 'Rect')) ?? [0, 0, 1, 1];
  const BBox = [0, 0, right - left || 1, top - bottom || 1];
  return annotation.context.stream('', { Type: 'XObject', Subtype: 'Form', BBox, Resources: {} });
}
