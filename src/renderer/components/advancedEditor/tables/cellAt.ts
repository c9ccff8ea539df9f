import type { Cell, CellLook, TableBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { tableEdges } from '../../../../core/advancedEditor/layout/boxObjects';
import type { Point } from '../../../../core/geometry/geometry';

/** The one under a point of its page, in pixels; of those that are covered, the one that covers them. */
export function cellAt(table: TableBox, [x, y]: Point = [0, 0], scale: number): Cell {
  const { xs, ys } = tableEdges(table);
  const rank = (edges: readonly number[], at: number) =>
    Math.max(
      0,
      edges.slice(0, -1).findLastIndex(edge => edge <= at),
    );
  const [row, column] = [rank(ys, y / scale - table.y), rank(xs, x / scale - table.x)];
  for (const [r, line] of (table.looks ?? []).entries()) {
    const covers = ({ across = 1, down = 1 }: CellLook, c: number) =>
      r <= row && r + down > row && c <= column && c + across > column && across * down > 1;
    const c = line.findIndex(covers);
    if (c >= 0) return [r, c];
  }
  return [row, column];
}
