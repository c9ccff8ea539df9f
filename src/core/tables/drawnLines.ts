// The lines that a page draws, which may part the cells of a table.
import { type FillSetting, fillOf, hasKnownColor } from '../content/fill';
import type { ContentOp } from '../content/operands';
import { type EndedPath, seenOfPath } from '../content/paints';
import { PAINTING } from '../content/paths';
import type { Rgb } from '../geometry/color';
import { applyMatrix, type Matrix, type Point, type Rect } from '../geometry/geometry';

/** Maps and plans have more lines than these, and no tables. */
export const MOST_LINES = 5000;
const MOST_SIDES = 500;
/** Up to which height or width a box is a line, in points. */
const THIN = 3.5;
/** From this value on in all its parts, nobody sees a colour on white paper. */
const WHITE = 247.5 / 255;

function colorOnPaper(setting: FillSetting, opacity: number): Rgb | undefined {
  if (!hasKnownColor(setting)) return undefined;
  const onWhite = (part: number) => 1 - opacity * (1 - part);
  const [red, green, blue] = fillOf(setting, false).rgb;
  const color: Rgb = [onWhite(red), onWhite(green), onWhite(blue)];
  return color.every(part => part >= WHITE) ? undefined : color;
}

/** The colours in which the operator `op` paints a path; undefined for what isn't seen on white paper. */
export function colorsOnPaper({ paint }: EndedPath, op: string) {
  const { fill, strokes } = PAINTING.get(op) ?? {};
  return {
    fill: fill && colorOnPaper(paint.fill, paint.fillOpacity),
    stroke: strokes && colorOnPaper(paint.stroke, paint.strokeOpacity),
  };
}

/** What is seen of the level and upright lines of a path, as thin boxes. */
export function linesOf(path: EndedPath, { curved, diagonal, sides, bars }: PathShape, isStroked: boolean): Rect[] {
  if (curved || diagonal) return [];
  const lines = (isStroked ? [...bars, ...sides] : bars)
    .map(box => seenOfPath({ box, paint: path.paint }))
    .filter(line => line !== undefined);
  const seen = bars.length ? undefined : seenOfPath(path);
  return seen && Math.min(...sizeOf(seen)) <= THIN ? [...lines, seen] : lines;
}

export const sizeOf = ([x1, y1, x2, y2]: Rect) => [x2 - x1, y2 - y1] as const;

const boxOf = ([x1, y1]: Point, [x2, y2]: Point): Rect => [
  Math.min(x1, x2),
  Math.min(y1, y2),
  Math.max(x1, x2),
  Math.max(y1, y2),
];

/** How far a line goes both across and up, in points, that is neither level nor upright. */
const LEAST_SLANT = 0.5;

export class PathShape {
  curved = false;
  diagonal = false;
  /** The level and upright lines of the path. */
  readonly sides: Rect[] = [];
  /** Boxes so thin that they are lines. */
  readonly bars: Rect[] = [];
  /** Its rectangles. */
  readonly boxes: Rect[] = [];
  private start: Point = [0, 0];
  private last: Point = [0, 0];

  constructor(ops: readonly ContentOp[], space: Matrix) {
    for (const operation of ops) this.add(operation, space);
  }

  private add({ op, args }: ContentOp, space: Matrix) {
    const numbers = args as readonly number[];
    const place = (at: number) => applyMatrix(space, [numbers.at(at) ?? 0, numbers.at(at + 1) ?? 0]);
    switch (op) {
      case 'm':
        this.start = place(0);
        this.last = this.start;
        break;
      case 'l':
        this.leadTo(place(0));
        break;
      case 'h':
        this.leadTo(this.start);
        break;
      case 're': {
        const [x = 0, y = 0, width = 0, height = 0] = numbers;
        this.start = place(0);
        this.last = this.start;
        this.leadTo(applyMatrix(space, [x + width, y]));
        const corner = applyMatrix(space, [x + width, y + height]);
        this.leadTo(corner);
        const box = boxOf(this.start, corner);
        if (Math.min(...sizeOf(box)) <= THIN) this.bars.push(box);
        if (this.boxes.length < MOST_SIDES) this.boxes.push(box);
        this.leadTo(applyMatrix(space, [x, y + height]));
        this.leadTo(this.start);
        break;
      }
      case 'c':
      case 'v':
      case 'y':
        this.curved = true;
        this.last = applyMatrix(space, [numbers.at(-2) ?? 0, numbers.at(-1) ?? 0]);
    }
  }

  private leadTo(next: Point) {
    const [x, y] = this.last;
    const [across, up] = [Math.abs(next[0] - x), Math.abs(next[1] - y)];
    this.diagonal ||= across > LEAST_SLANT && up > LEAST_SLANT;
    if (across + up > THIN && this.sides.length < MOST_SIDES) this.sides.push(boxOf(this.last, next));
    this.last = next;
  }
}
