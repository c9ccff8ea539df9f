import type { Matrix, Rect } from '../geometry/geometry';
import { type ContentOp, isNumber } from './operands';
import type { EndedPath, Painting } from './paints';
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
  const [place, box] = ops.slice(from, rank);
  const matrix = place && matrixIn(place);
  if (!matrix || namesOf(ops, from - 1, rank + 1) !== 'q cm re W n') return undefined;
  const end = stateAfter(ops, rank);
  if (ops[end]?.op !== 'Q') return undefined;
  const [x = 0, y = 0, width = 0, height = 0] = box?.args.filter(isNumber) ?? [];
  const clip: Rect = [x, y, x + width, y + height];
  return { rect: path.box, from, until: end - 1, matrix, clip, space: path.paint.space };
}

/** The next operation that opens or ends a state. */
function stateAfter(ops: readonly ContentOp[], at: number) {
  let next = at + 1;
  while (next < ops.length && !/^[qQ]$/.test((ops[next] as ContentOp).op)) next++;
  return next;
}

const namesOf = (ops: readonly ContentOp[], from: number, until: number) =>
  ops
    .slice(Math.max(0, from), until)
    .map(({ op }) => op)
    .join(' ');

/** Whether labels follow these boxes, and perhaps others of another colour, as in the covers of a redaction. */
export function areLabelled(ops: readonly ContentOp[], { from }: Pick<EndedPath, 'from'>, rank: number): boolean {
  if (namesOf(ops, from - 2, from) !== 'q rg') return false;
  let next = rank + 1;
  while (namesOf(ops, next, next + 3) === 'Q q rg') next = stateAfter(ops, next + 1);
  return namesOf(ops, next, next + 8) === 'Q q cm re W n rg BT';
}

/** Numbers are rounded, in points. */
export const isLabelOf = ({ rect }: BoxLabel, box: Rect) =>
  rect.every((side, at) => Math.abs(side - (box[at] as number)) < 0.1);
