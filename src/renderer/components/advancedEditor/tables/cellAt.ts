import type { Cell, TableBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { tableEdges } from '../../../../core/advancedEditor/layout/boxObjects';
import type { Point } from '../../../../core/geometry/geometry';

/** The one under a point of its page, in pixels. */
export function cellAt(table: TableBox, [x, y]: Point = [0, 0], scale: number): Cell {
  const { xs, ys } = tableEdges(table);
  const rank = (edges: readonly number[], at: number) =>
    Math.max(
      0,
      edges.slice(0, -1).findLastIndex(edge => edge <= at),
    );
  return [rank(ys, y / scale - table.y), rank(xs, x / scale - table.x)];
}
