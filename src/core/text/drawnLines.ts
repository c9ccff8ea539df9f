import { fillOf, strokeOf } from '../content/fill';
import type { ContentOp } from '../content/operands';
import { type EndedPath, lineWidthOf, seenOfPath } from '../content/paints';
import { PAINTING } from '../content/paths';
import type { Point, Rect } from '../geometry/geometry';
import { followPaints } from './followPaints';
import type { PageText } from './pageText';

/** A thin line that the page draws level or upright: perhaps one under a text. */
export interface DrawnLine {
  /** What paints it: the id of its content, and the index there. */
  stream: string;
  op: number;
  /** Along its middle, in page space. */
  from: Point;
  to: Point;
  width: number;
  /** The operations that set its colour for a stroke. */
  color: string;
}

/** In points. */
const THICKEST = 3;

const known = new WeakMap<PageText, readonly DrawnLine[]>();

export function drawnLines(text: PageText): readonly DrawnLine[] {
  const lines = known.get(text) ?? readLines(text);
  known.set(text, lines);
  return lines;
}

function readLines(text: PageText): DrawnLine[] {
  const lines: DrawnLine[] = [];
  followPaints(text, ({ id, ops, caller }, op, _, path) => {
    if (!path?.isPainted || path.clips) return;
    const { fill, strokes } = PAINTING.get((ops[op] as ContentOp).op) ?? {};
    const { paint } = path;
    if (strokes && paint.dashes.length) return;
    const line = lineIn(path, strokes ? lineWidthOf(paint) : 0);
    if (!line || !isStraight(ops, path.from, op)) return;
    const { ops: color } = fillOf(fill ? paint.fill : paint.stroke, caller !== undefined);
    lines.push({ stream: id, op, ...line, color: strokeOf(color) });
  });
  return lines;
}

/** Whether a path is one straight line or one box. */
function isStraight(ops: readonly ContentOp[], from: number, to: number) {
  let parts = 0;
  for (let index = from; index < to; index++) {
    const { op } = ops[index] as ContentOp;
    if (op === 'c' || op === 'v' || op === 'y') return false;
    if ((op === 'm' || op === 're') && ++parts > 1) return false;
  }
  return parts === 1;
}

/** What is seen of a path that is a line. What a slit shows of an area is none: a frame has nothing inside. */
function lineIn({ box: [x1, y1, x2, y2], paint }: EndedPath, pen: number) {
  const isLevel = x2 - x1 > y2 - y1;
  const [beside, over] = isLevel ? [0, pen / 2] : [pen / 2, 0];
  const box: Rect = [x1 - beside, y1 - over, x2 + beside, y2 + over];
  const seen = middleOf(box, isLevel) && seenOfPath({ box, paint });
  return seen && middleOf(seen, isLevel);
}

/** Nothing when the box is too thick for a line. */
function middleOf([x1, y1, x2, y2]: Rect, isLevel: boolean): Pick<DrawnLine, 'from' | 'to' | 'width'> | undefined {
  const [length, width] = isLevel ? [x2 - x1, y2 - y1] : [y2 - y1, x2 - x1];
  if (!(width <= THICKEST && length > 2 * width)) return undefined;
  const [x, y] = [(x1 + x2) / 2, (y1 + y2) / 2];
  return isLevel ? { from: [x1, y], to: [x2, y], width } : { from: [x, y1], to: [x, y2], width };
}
