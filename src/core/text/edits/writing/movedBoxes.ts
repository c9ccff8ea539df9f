// Black boxes go where their words go: see `withBlackBoxes`.
import type { BoxLabel } from '../../../content/boxLabels';
import { boxPath, formatExact, place } from '../../../content/writeContent';
import {
  applyLinear,
  applyMatrix,
  boundsOf,
  invertMatrix,
  multiplyMatrices,
  type Point,
  rectCorners,
} from '../../../geometry/geometry';
import type { BlackBox, TextFragment } from '../../pageText';
import { type BlockPlan, pointIn } from '../planBlock';

/** The operations that draw the boxes of these paragraphs where their words are now: none for those that were deleted. */
export function movedBoxes(plans: readonly BlockPlan[]): Map<number, string> {
  const written = new Map<number, string>();
  for (const plan of plans) {
    const moves = new Map<TextFragment, Point>();
    for (const { line, by } of plan.moved) for (const run of line.runs) moves.set(run, by);
    for (const { letters, across } of plan.composed)
      for (const { letter, along } of letters) {
        const [{ glyph, run }] = letter.old?.glyphs.length ? letter.old.glyphs : [{}];
        if (!run?.boxes || !glyph) continue;
        const [x, y] = pointIn(plan, along, across);
        moves.set(run, [x - glyph.origin[0], y - glyph.origin[1]]);
      }
    for (const run of plan.gone) {
      const move = moves.get(run);
      for (const box of run.boxes ?? []) {
        written.set(box.op, move ? boxMovedBy(box, move) : '');
        const { label } = box;
        if (!label) continue;
        if (move) {
          written.set(label.from, labelMovedBy(label, move));
          // As a part of a table, it may have been moved already.
          written.set(label.from + 1, boxPath(label.clip));
        } else for (let op = label.from; op <= label.until; op++) written.set(op, '');
      }
    }
  }
  return written;
}

function boxMovedBy({ rect, space }: BlackBox, [dx, dy]: Point) {
  const toSpace = invertMatrix(space);
  const corners = rectCorners(rect).map(([x, y]) => applyMatrix(toSpace, [x + dx, y + dy]));
  const [x1, y1, x2, y2] = boundsOf(corners);
  return `${[x1, y1, x2 - x1, y2 - y1].map(formatExact).join(' ')} re`;
}

function labelMovedBy({ matrix, space }: BoxLabel, move: Point) {
  const [x, y] = applyLinear(invertMatrix(space), move);
  return place(multiplyMatrices([1, 0, 0, 1, x, y], matrix));
}
