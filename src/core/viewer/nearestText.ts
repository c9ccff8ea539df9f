// Which piece of text a drag means that begins or ends on blank paper. The text runs along x.
import { clamp } from '../../shared/clamp';
import { least } from '../../shared/least';
import { type Point, type Rect, unionOf } from '../geometry/geometry';

/** Pieces that stand side by side, in the order of the text. */
export interface TextLine {
  rect: Rect;
  /** The positions of its pieces. */
  pieces: readonly number[];
}

export const outside = (value: number, start: number, end: number) => Math.max(start - value, value - end, 0);

/** Wider gaps lie between columns. In heights of the line. */
const WIDEST_GAP = 2;

/** Whether two texts stand side by side, however far apart. */
export const areLevel = ([, y1, , y2]: Rect, [, y3, , y4]: Rect) =>
  Math.min(y2, y4) - Math.max(y1, y3) > Math.min(y2 - y1, y4 - y3) / 2;

function continues(rect: Rect, line: Rect) {
  const height = Math.min(rect[3] - rect[1], line[3] - line[1]);
  const gap = Math.max(rect[0] - line[2], line[0] - rect[2]);
  return areLevel(rect, line) && gap < WIDEST_GAP * height;
}

/** Of the pieces of one page, in the order of its text. */
export function textLines(pieces: readonly Rect[]): TextLine[] {
  const lines: { rect: Rect; pieces: number[] }[] = [];
  for (const [position, rect] of pieces.entries()) {
    const last = lines.at(-1);
    if (last && continues(rect, last.rect)) {
      last.rect = unionOf(last.rect, rect);
      last.pieces.push(position);
    } else lines.push({ rect, pieces: [position] });
  }
  return lines;
}

/**
 * The lines above and below a point tell its column, and in it the height alone decides: beside the short last line of
 * a paragraph its end is meant, and under a short column not the text of the next one.
 */
export function nearestLine(lines: readonly TextLine[], [x, y]: Point): TextLine | undefined {
  const across = ({ rect }: TextLine) => outside(y, rect[1], rect[3]);
  const along = ({ rect }: TextLine) => outside(x, rect[0], rect[2]);
  const beside = least(lines, along);
  if (!beside) return undefined;

  const inText = clamp(x, beside.rect[0], beside.rect[2]);
  const over = lines.filter(({ rect }) => rect[0] <= inText && rect[2] >= inText);
  const above = least(
    over.filter(({ rect }) => rect[1] <= y),
    across,
  );
  const below = least(
    over.filter(({ rect }) => rect[3] > y),
    across,
  );
  const ends = [above, below].flatMap(line => (line ? [line.rect] : []));
  const [left, right] = [Math.max(...ends.map(([x1]) => x1)), Math.min(...ends.map(([, , x2]) => x2))];
  const column = lines.filter(({ rect }) => rect[0] <= right && rect[2] >= left);
  // Of two lines at one height the nearer: no page is so wide that this could outweigh a pixel of height.
  return least(column, line => across(line) + along(line) / 1e5);
}

/** Blank paper between lines and paragraphs. In heights of the line. */
const NEAR_LINE = 1.5;

/** Whether a point lies in the text or in its `margin` at the left and right. */
export const isInText = (lines: readonly TextLine[], [x, y]: Point, margin: number) =>
  lines.some(
    ({ rect: [x1, y1, x2, y2] }) => outside(y, y1, y2) <= NEAR_LINE * (y2 - y1) && outside(x, x1, x2) <= margin,
  );

/**
 * Who drags in a column and ends beside one of its lines means that line, even where the paper there is blank and a date or a
 * heading stands over it.
 */
function lineOfColumn(lines: readonly TextLine[], [x, y]: Point, [left, , right]: Rect) {
  const there = lines.filter(({ rect }) => rect[1] <= y && rect[3] >= y);
  const met = least(there, ({ rect }) => Math.abs(rect[1] + rect[3] - 2 * y));
  const row = met ? lines.filter(({ rect }) => areLevel(rect, met.rect)) : [];
  const beside = least(row, ({ rect }) => outside(x, rect[0], rect[2]));
  return beside && beside.rect[0] < right && beside.rect[2] > left ? beside : undefined;
}

/** `start` is the piece where the drag began, when it ends at `point`. */
export const nearestPiece = (lines: readonly TextLine[], pieces: readonly Rect[], point: Point, start?: Rect) =>
  least(((start && lineOfColumn(lines, point, start)) ?? nearestLine(lines, point))?.pieces ?? [], piece => {
    const [x1, , x2] = pieces[piece] as Rect;
    return outside(point[0], x1, x2);
  });
