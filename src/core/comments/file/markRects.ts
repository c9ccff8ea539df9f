import type { Rect } from '../../geometry/geometry';
import { quadBoxes } from '../../geometry/quadPoints';
import { numbersAt, objectAt } from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFDict } from '../../pdf/pdflib';

/** In points. */
const LEAST_SIDE = 0.5;

/** What a mark for redaction covers. */
export function markRects(dict: PDFDict): Rect[] {
  const points = numbersAt(dict, 'QuadPoints')?.map(number => number ?? Number.NaN) ?? [];
  const quads = points.length % 8 || !points.every(Number.isFinite) ? [] : quadBoxes(points);
  const frame = rectOf(objectAt(dict, 'Rect'));
  const rects = quads.length || !frame ? quads : [frame];
  return rects.filter(([x1, y1, x2, y2]) => x2 - x1 > LEAST_SIDE && y2 - y1 > LEAST_SIDE);
}
