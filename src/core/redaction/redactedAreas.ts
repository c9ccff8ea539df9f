import type { Rect } from '../geometry/geometry';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';

/** Larger than any page. */
const FAR = 1e5;
/** In points, so that a zone drawn by hand counts too. */
const TOLERANCE = 1;

/**
 * Where the content of a page goes under its zones. One that reaches an edge of what is seen goes on beyond it: what is
 * cropped away there would stay in the file, and nobody could mark it.
 */
export const redactedAreas = (page: Pick<PDFPage, 'node'>, zones: readonly Rect[]): readonly Rect[] =>
  beyondEdges(zones, visibleBox(page));

/** The same for what is seen of a picture. */
export const beyondEdges = (zones: readonly Rect[], [left, bottom, right, top]: Rect): readonly Rect[] =>
  zones.map(([x1, y1, x2, y2]) => [
    x1 <= left + TOLERANCE ? Math.min(x1, -FAR) : x1,
    y1 <= bottom + TOLERANCE ? Math.min(y1, -FAR) : y1,
    x2 >= right - TOLERANCE ? Math.max(x2, FAR) : x2,
    y2 >= top - TOLERANCE ? Math.max(y2, FAR) : y2,
  ]);
