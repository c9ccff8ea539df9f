import type { Matrix, Rect } from '../geometry/geometry';
import { type ContentOp, isNumber } from './operands';
import type { Painting } from './paints';
import { matrixIn } from './spaces';

/** What is written on a box and clipped to it, such as the reason for a redaction. */
export interface BoxLabel {
  rect: Rect;
  /** From the operation that places it to its last one; the second one is the box that clips it. */
  from: number;
  until: number;
  matrix: Matrix;
  clip: Rect;
  /** That of the page in which it is written. */
  space: Matrix;
}

/** The one that begins with this clip, if it is written as `coverTextOperators` does. */
export function labelIn(ops: readonly ContentOp[], { path, rank }: Painting): BoxLabel | undefined {
  if (!path?.clips || path.isPainted) return undefined;
  const from = path.from - 1;
  const begin = ops.slice(from - 1, rank + 1);
  const matrix = begin[1] && matrixIn(begin[1]);
  if (!matrix || begin.map(({ op }) => op).join(' ') !== 'q cm re W n') return undefined;
  let end = rank + 1;
  while (end < ops.length && !/^[qQ]$/.test((ops[end] as ContentOp).op)) end++;
  if (ops[end]?.op !== 'Q') return undefined;
  const [x = 0, y = 0, width = 0, height = 0] = begin[2]?.args.filter(isNumber) ?? [];
  const clip: Rect = [x, y, x + width, y + height];
  return { rect: path.box, from, until: end - 1, matrix, clip, space: path.paint.space };
}

/** Numbers are rounded, in points. */
export const isLabelOf = ({ rect }: BoxLabel, box: Rect) =>
  rect.every((side, at) => Math.abs(side - (box[at] as number)) < 0.1);
