import { IDENTITY, type Matrix } from '../geometry/geometry';
import type { ContentOp } from './operands';
import { CONSTRUCTING, PAINTING } from './paths';
import { changedSpace } from './spaces';

export interface DrawnPath {
  /** The ranks of its first operation, and of the one that ends it. */
  from: number;
  to: number;
  /** In which it is made. */
  space: Matrix;
  /** It is filled or has a line. */
  paints: boolean;
  clips: boolean;
}

/** The paths that a content makes by itself, in their order. */
export function* drawnPaths(ops: readonly ContentOp[]): Iterable<DrawnPath> {
  const outer: Matrix[] = [];
  let space = IDENTITY;
  let from = -1;
  let clips = false;
  for (const [index, operation] of ops.entries()) {
    const { op } = operation;
    const painting = PAINTING.get(op);
    if (op === 'q') outer.push(space);
    else if (op === 'Q') space = outer.pop() ?? space;
    else if (op === 'cm') space = changedSpace(operation, space);
    else if (CONSTRUCTING.has(op)) {
      if (from < 0) from = index;
      clips ||= op === 'W' || op === 'W*';
    } else if (painting) {
      if (from >= 0) yield { from, to: index, space, paints: !!(painting.fill || painting.strokes), clips };
      [from, clips] = [-1, false];
    }
  }
}
