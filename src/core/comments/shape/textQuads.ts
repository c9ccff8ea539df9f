// What a drag over a page's text marks.
import { least } from '../../../shared/least';
import {
  applyMatrix,
  intersect,
  invertMatrix,
  normalizeRect,
  type Point,
  type Rect,
  transformRect,
  unionOf,
} from '../../geometry/geometry';
import { readingMatrix } from '../../geometry/viewGeometry';
import type { TextPiece } from '../../text/textPiece';
import { areLevel, nearestLine, outside, textLines } from '../../viewer/nearestText';
import type { TextMark } from '../annotation';

export type MarkedText = Pick<TextMark, 'quads' | 'rotation'>;

/**
 * The text from one point of the page to another as it is selected, in its order: a column is marked without the next
 * one. A level drag marks what it passes, also across the cells of a table. Where there is no text, the rectangle between
 * the points is marked, as what can be read on the page that is shown turned by `shown`; nothing when it is small.
 * `pieces` are in the order of the text.
 */
export function quadsFromText(
  pieces: readonly TextPiece[],
  start: Point,
  end: Point,
  shown = 0,
): MarkedText | undefined {
  const nearest = least(pieces, ({ rect }) =>
    Math.hypot(outside(start[0], rect[0], rect[2]), outside(start[1], rect[1], rect[3])),
  );
  const rotation = nearest?.rotation || undefined;
  const toText = readingMatrix(rotation ?? 0);
  const alike = pieces.filter(piece => piece.rotation === nearest?.rotation);
  const quads = quadsBetween(
    alike.map(({ rect }) => transformRect(toText, rect)),
    applyMatrix(toText, start),
    applyMatrix(toText, end),
  );
  if (!quads) {
    const drawn = normalizeRect(...start, ...end);
    if (drawn[2] - drawn[0] <= 2 || drawn[3] - drawn[1] <= 2) return undefined;
    return { quads: [drawn], ...(shown && { rotation: shown as MarkedText['rotation'] }) };
  }
  const toPage = invertMatrix(toText);
  return quads.length
    ? { quads: quads.map(quad => transformRect(toPage, quad)), ...(rotation && { rotation }) }
    : undefined;
}

/** Of text that runs to the right. Undefined where the drag meets no line. */
function quadsBetween(pieces: readonly Rect[], start: Point, end: Point): Rect[] | undefined {
  const lines = textLines(pieces);
  const [, bottom = 0, , top = 0] = nearestLine(lines, start)?.rect ?? [];
  // Who draws along a line drifts into the space between it and the next.
  const drift = (top - bottom) / 2;
  const isLevel = Math.abs(end[1] - start[1]) < drift;
  const [low, high] = [Math.min(start[1], end[1]), Math.max(start[1], end[1])];

  const ends = [start, end].flatMap(([x, y]) => {
    const line = nearestLine(lines, [x, isLevel ? (low + high) / 2 : y]);
    return line ? { x, rect: line.rect, rank: lines.indexOf(line) } : [];
  });
  const [from, to] = ends.sort((a, b) => a.rank - b.rank);
  if (!from || !to) return undefined;

  const isRow = isLevel || areLevel(from.rect, to.rect);
  const between = isRow ? lines.filter(({ rect }) => areLevel(rect, from.rect)) : lines.slice(from.rank, to.rank + 1);
  const slack = isLevel ? drift : 0;
  const met = between.filter(({ rect }) => rect[1] <= high + slack && rect[3] >= low - slack);
  if (!met.length) return undefined;

  // From one column to the next, the text between reaches above and below the two ends.
  const inOneColumn = Math.max(from.rect[0], to.rect[0]) < Math.min(from.rect[2], to.rect[2]);
  const marked = isRow || inOneColumn ? met : between;
  const isOneLine = isRow || marked.length === 1;
  const [left, right] = isOneLine ? [Math.min(from.x, to.x), Math.max(from.x, to.x)] : [from.x, to.x];
  return marked.flatMap((line, at) => {
    const x1 = isRow || at === 0 ? left : -Infinity;
    const x2 = isRow || at === marked.length - 1 ? right : Infinity;
    const parts = line.pieces
      .map(piece => intersect(pieces[piece] as Rect, [x1, -Infinity, x2, Infinity]))
      .filter(part => part !== null);
    return parts.length ? [parts.reduce(unionOf)] : [];
  });
}
