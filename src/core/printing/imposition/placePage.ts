import { boxPath, operator } from '../../content/writeContent';
import { intersect, type Matrix, multiplyMatrices, type Rect, type Size, transformRect } from '../../document/geometry';
import { readingMatrix, visualSize } from '../../document/viewGeometry';
import type { PlacedPage } from '../marks/markLines';
import { type Edges, NO_EDGES } from '../printLayout';
import type { PrintedPage, Sheet } from '../sheet';

/** A rectangle on a sheet, in points from its lower left corner. */
export interface Box extends Size {
  x: number;
  y: number;
}

interface Placing {
  /** How far the page may reach beyond its box. */
  room?: Edges;
  /** Beyond the common scale, for each direction of the sheet. */
  ratio?: readonly [x: number, y: number];
  /** Not fitted to the box. */
  actual?: boolean;
  /** To the right. */
  shift?: number;
  borders?: boolean;
}

/** Less than this is rounding, not overlap. */
const TOLERANCE = 0.01;

/** What is left of the page when its bleed is cut off. */
export function finishedBox({ box: [x1, y1, x2, y2], inset = NO_EDGES }: Pick<PrintedPage, 'box' | 'inset'>): Rect {
  return [x1 + inset.left, y1 + inset.bottom, x2 - inset.right, y2 - inset.top];
}

/**
 * Draws a page in the middle of a box, turned clockwise by quarters. What would reach too far is cut off. Returns where
 * its finished format lies.
 */
export function placePage(
  sheet: Sheet,
  page: PrintedPage,
  rotation: number,
  box: Box,
  { room = NO_EDGES, ratio = [1, 1], actual, shift = 0, borders }: Placing = {},
): Required<PlacedPage> {
  const finished = finishedBox(page);
  const shown = visualSize(finished, rotation);
  const scale = actual ? 1 : Math.min(box.width / (shown.width * ratio[0]), box.height / (shown.height * ratio[1]));
  const [scaleX, scaleY] = [scale * ratio[0], scale * ratio[1]];
  const left = box.x + (box.width - shown.width * scaleX) / 2 + shift;
  const bottom = box.y + (box.height - shown.height * scaleY) / 2;

  const turned = multiplyMatrices(readingMatrix(rotation), [scaleX, 0, 0, scaleY, 0, 0]);
  const [x, y] = transformRect(turned, finished);
  const matrix: Matrix = [turned[0], turned[1], turned[2], turned[3], left - x, bottom - y];

  const allowed: Rect = [
    box.x - room.left,
    box.y - room.bottom,
    box.x + box.width + room.right,
    box.y + box.height + room.top,
  ];
  const drawn = transformRect(matrix, page.box);
  const reachesTooFar =
    Math.max(allowed[0] - drawn[0], allowed[1] - drawn[1], drawn[2] - allowed[2], drawn[3] - allowed[3]) > TOLERANCE;
  if (reachesTooFar) sheet.write('q', boxPath(allowed), 'W n');
  sheet.paint(page, matrix);
  if (reachesTooFar) sheet.write('Q');

  const placed = transformRect(matrix, finished);
  const seen = intersect(placed, allowed) ?? placed;
  if (borders) sheet.write('q', operator('RG', 0.6, 0.6, 0.6), operator('w', 0.5), boxPath(seen), 'S', 'Q');
  return {
    x: seen[0],
    y: seen[1],
    width: seen[2] - seen[0],
    height: seen[3] - seen[1],
    bleed: {
      left: Math.max(seen[0] - Math.max(drawn[0], allowed[0]), 0),
      bottom: Math.max(seen[1] - Math.max(drawn[1], allowed[1]), 0),
      right: Math.max(Math.min(drawn[2], allowed[2]) - seen[2], 0),
      top: Math.max(Math.min(drawn[3], allowed[3]) - seen[3], 0),
    },
  };
}
