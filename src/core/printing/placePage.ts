import { boxPath, operator } from '../content/writeContent';
import { intersect, type Matrix, multiplyMatrices, type Rect, transformRect } from '../geometry/geometry';
import { readingMatrix, visualSize } from '../geometry/viewGeometry';
import { type Edges, edgesBetween, grownBy, NO_EDGES } from './edges';
import type { PlacedPage, PrintedPage, Sheet } from './sheet';

interface Placing {
  /** How far the page may reach beyond its cell. */
  room?: Edges;
  /** Beyond the common scale, for each direction of the sheet. */
  ratio?: readonly [x: number, y: number];
  /** The page is not fitted to the cell. */
  actual?: boolean;
  /** To the right. */
  shift?: number;
  borders?: boolean;
}

/** Less than this is rounding, not overlap. */
const TOLERANCE = 0.01;

/** Draws a page in the middle of a cell, turned clockwise by quarters. What would reach too far is cut off. */
export function placePage(
  sheet: Sheet,
  page: PrintedPage,
  rotation: number,
  cell: Rect,
  { room = NO_EDGES, ratio = [1, 1], actual, shift = 0, borders }: Placing = {},
): PlacedPage {
  const shown = visualSize(page.finished, rotation);
  const { width, height } = visualSize(cell, 0);
  const scale = actual ? page.unit : Math.min(width / (shown.width * ratio[0]), height / (shown.height * ratio[1]));
  const [scaleX, scaleY] = [scale * ratio[0], scale * ratio[1]];
  const left = (cell[0] + cell[2] - shown.width * scaleX) / 2 + shift;
  const bottom = (cell[1] + cell[3] - shown.height * scaleY) / 2;

  const turned = multiplyMatrices(readingMatrix(rotation), [scaleX, 0, 0, scaleY, 0, 0]);
  const [x, y] = transformRect(turned, page.finished);
  const matrix: Matrix = [turned[0], turned[1], turned[2], turned[3], left - x, bottom - y];

  const allowed = grownBy(cell, room);
  const drawn = transformRect(matrix, page.box);
  const reachesTooFar = Object.values(edgesBetween(allowed, drawn)).some(excess => excess > TOLERANCE);
  if (reachesTooFar) sheet.write('q', boxPath(allowed), 'W n');
  sheet.paint(page, matrix);
  if (reachesTooFar) sheet.write('Q');

  const placed = transformRect(matrix, page.finished);
  const rect = intersect(placed, allowed) ?? placed;
  if (borders) sheet.write('q', operator('RG', 0.6, 0.6, 0.6), operator('w', 0.5), boxPath(rect), 'S', 'Q');
  return { rect, bleed: edgesBetween(rect, intersect(drawn, allowed) ?? rect) };
}
