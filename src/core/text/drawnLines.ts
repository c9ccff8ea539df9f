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

interface Drawn {
  lines: readonly DrawnLine[];
  /** Boxes of which the pen draws the sides in one go, as around a notice. */
  frames: readonly Rect[];
}

const known = new WeakMap<PageText, Drawn>();

function drawnOn(text: PageText): Drawn {
  const drawn = known.get(text) ?? readDrawn(text);
  known.set(text, drawn);
  return drawn;
}

export const drawnLines = (text: PageText) => drawnOn(text).lines;
export const drawnFrames = (text: PageText) => drawnOn(text).frames;

function readDrawn(text: PageText): Drawn {
  const lines: DrawnLine[] = [];
  const frames: Rect[] = [];
  followPaints(text, ({ id, ops, caller }, op, _, path) => {
    if (!path?.isPainted || path.clips) return;
    const { fill, strokes } = PAINTING.get((ops[op] as ContentOp).op) ?? {};
    const { paint } = path;
    if (strokes && paint.dashes.length) return;
    const line = lineIn(path, strokes ? lineWidthOf(paint) : 0);
    if ((!line && !strokes) || !isStraight(ops, path.from, op)) return;
    if (!line) return void frames.push(path.box);
    const { ops: color } = fillOf(fill ? paint.fill : paint.stroke, caller !== undefined);
    lines.push({ stream: id, op, ...line, color: strokeOf(color) });
  });
  return { lines, frames };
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
