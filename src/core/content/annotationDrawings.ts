// Annotations as readers draw them over a page (ISO 32000-1, 12.5.5), for whatever makes them a part of it.

import { boundsUnder, IDENTITY, intersect, type Matrix, multiplyMatrices, type Rect } from '../geometry/geometry';
import { localFrame } from '../geometry/viewGeometry';
import { annotations } from '../pdf/annotations';
import {
  asDict,
  asStream,
  dictAt,
  ensureDict,
  entryAt,
  nameAt,
  numberAt,
  numbersAt,
  objectAt,
  setEntries,
  setEntry,
} from '../pdf/objects';
import { pageRotation, rectOf } from '../pdf/pageBoxes';
import type { PDFDict, PDFObject, PDFPage } from '../pdf/pdflib';
import { addResource } from './resources';
import { formatExact } from './writeContent';

/** The picture of an annotation, and where it goes. */
export interface PlacedLook {
  /** The form that draws it, as the annotation has it: mostly a reference. */
  form: PDFObject;
  matrix: Matrix;
  layer: PDFObject | undefined;
  /** What lies under it shines through, as under a marker. */
  multiplies: boolean;
}

/** Bits of /F. */
const [HIDDEN, PRINT, NO_ROTATE, NO_VIEW] = [2, 4, 16, 32];
const flagsOf = (annotation: PDFDict) => numberAt(annotation, 'F') ?? 0;

export const isPrinted = (annotation: PDFDict) => (flagsOf(annotation) & (HIDDEN | PRINT)) === PRINT;

export const isOnScreen = (annotation: PDFDict) => (flagsOf(annotation) & (HIDDEN | NO_VIEW)) === 0;

/** The looks of the annotations that are printed, the lowest first. */
export const placedLooks = (page: PDFPage): PlacedLook[] =>
  annotations(page).flatMap(({ dict }) => (isPrinted(dict) && placedLook(page, dict)) || []);

/** What an annotation shows, and where; nothing for one that is malformed. */
export function placedLook(page: PDFPage, annotation: PDFDict): PlacedLook | undefined {
  const rotation = pageRotation(page);
  const normal = objectAt(dictAt(annotation, 'AP'), 'N');
  const [holder, key] = asStream(normal)
    ? [dictAt(annotation, 'AP'), 'N']
    : [asDict(normal), nameAt(annotation, 'AS') ?? ''];
  const look = asStream(objectAt(holder, key));
  const rect = rectOf(objectAt(annotation, 'Rect'));
  const box = look && rectOf(objectAt(look.dict, 'BBox'));
  const drawn = box && boundsUnder(matrixOf(look.dict), box);
  if (!rect || !drawn || !intersect(drawn, drawn)) return undefined;
  const isUpright = rotation !== 0 && (flagsOf(annotation) & NO_ROTATE) !== 0;
  const placing = stretch(drawn, rect);
  return {
    form: entryAt(holder, key) as PDFObject,
    matrix: isUpright ? multiplyMatrices(placing, turnedAtCorner(rect, rotation)) : placing,
    layer: dictAt(annotation, 'OC') && entryAt(annotation, 'OC'),
    // Many writers leave that out, or say it within a group, where it has no effect on the page.
    multiplies: nameAt(annotation, 'Subtype') === 'Highlight',
  };
}

function matrixOf(form: PDFDict): Matrix {
  const numbers = numbersAt(form, 'Matrix') ?? [];
  return numbers.length === 6 && numbers.every(Number.isFinite) ? (numbers as unknown as Matrix) : IDENTITY;
}

function stretch([x1, y1, x2, y2]: Rect, [left, bottom, right, top]: Rect): Matrix {
  const [sx, sy] = [(right - left) / (x2 - x1), (top - bottom) / (y2 - y1)];
  return [sx, 0, 0, sy, left - x1 * sx, bottom - y1 * sy];
}

/** What stays upright on a turned page hangs from its upper left corner. */
const turnedAtCorner = ([left, , , top]: Rect, rotation: number) =>
  multiplyMatrices([1, 0, 0, 1, -left, -top], localFrame([left, top, left, top], rotation).matrix);

/** The operators that paint the looks. Their forms join the resources, which are nobody else's. */
export function paintLooks(looks: readonly PlacedLook[], resources: PDFDict): string[] {
  return looks.map(({ form, matrix, layer, multiplies }) => {
    const drawing = resources.context.lookup(form);
    // Some writers leave out what a drawing is.
    const dict = asStream(drawing)?.dict;
    if (dict) setEntries(dict, { Type: 'XObject', Subtype: 'Form' });
    const name = addResource(resources, 'XObject', form, 'OAnnFlat');
    if (multiplies) setEntry(ensureDict(resources, 'ExtGState'), 'OPdfMultiply', { BM: 'Multiply' });
    const painted = [
      'q',
      ...(multiplies ? ['/OPdfMultiply gs'] : []),
      ...matrix.map(formatExact),
      `cm /${name} Do`,
      'Q',
    ].join(' ');
    return layer ? `/OC /${addResource(resources, 'Properties', layer, 'OPdfLayer')} BDC ${painted} EMC` : painted;
  });
}
