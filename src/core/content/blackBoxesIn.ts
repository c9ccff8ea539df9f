import type { BlackBox } from '../text/pageText';
import { areLabelled } from './boxLabels';
import type { ContentOp } from './operands';
import type { EndedPath, Painting } from './paints';
import { plainShapes } from './plainShapes';

/** In points: what is lower or narrower is a rule. */
export const THINNEST = 4;
/** The sum of red, green and blue: a lighter one is a ground for text. */
export const DARKEST = 0.6;
/** A drawing may consist of them. */
export const MOST_BOXES = 2000;

/**
 * The boxes of a path that draws nothing else: redactions may draw all of a page at once. `lightest` as `DARKEST` is; where
 * reasons are written on them, they may have any colour.
 */
export function blackBoxesIn(
  ops: readonly ContentOp[],
  { from, paint, isPainted, clips }: EndedPath,
  { rank, operation }: Pick<Painting, 'rank' | 'operation'>,
  lightest = DARKEST,
): BlackBox[] | undefined {
  if (!isPainted || clips || !/^[fF]\*?$/.test(operation.op) || rank - from > MOST_BOXES) return undefined;
  const boxes: BlackBox[] = [];
  let canBeLight: boolean | undefined;
  for (let op = from; op < rank; op++) {
    const step = ops[op] as ContentOp;
    const [shape, ...others] = (step.op === 're' && plainShapes([step], paint.space, operation, paint)) || [];
    if (!shape || others.length || shape.opacity < 1) return undefined;
    const [x1, y1, x2, y2] = shape.rect;
    if (Math.min(x2 - x1, y2 - y1) < THINNEST) return undefined;
    if (shape.color[0] + shape.color[1] + shape.color[2] > lightest) {
      canBeLight ??= areLabelled(ops, { from }, rank);
      if (!canBeLight) return undefined;
    }
    boxes.push({ op, rect: shape.rect, space: paint.space });
  }
  return boxes;
}
