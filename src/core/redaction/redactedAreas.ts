import type { Rect } from '../document/geometry';
import { visibleBox } from '../pages/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';

/** Larger than any page. */
const EVERYWHERE: Rect = [-1e5, -1e5, 1e5, 1e5];
/** In points, so that a zone drawn by hand counts too. */
const TOLERANCE = 1;

/**
 * Where the content of a page goes under its zones. One that covers all that is seen means the whole page: what is cropped
 * away would stay in the file, and nobody could mark it.
 */
export function redactedAreas(page: Pick<PDFPage, 'node'>, zones: readonly Rect[]): readonly Rect[] {
  const [left, bottom, right, top] = visibleBox(page);
  const isWhole = ([x1, y1, x2, y2]: Rect) =>
    x1 <= left + TOLERANCE && y1 <= bottom + TOLERANCE && x2 >= right - TOLERANCE && y2 >= top - TOLERANCE;
  return zones.some(isWhole) ? [EVERYWHERE] : zones;
}
