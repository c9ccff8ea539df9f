/*
 * Finds the cell of a table under a point, and moves typing from one cell to the next through
 * openBox, which ends the typing in the cell that is left.
 */
import type { Cell, TableBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { tableEdges } from '../../../../core/advancedEditor/layout/boxObjects';
import type { Point } from '../../../../core/document/geometry';
import { boxInHand } from '../../../state/advancedEditor/boxInHand';
import type { AppWindow } from '../../../window/appWindow';
import { openBox } from './typeBox';

/** The one under a point of its page, in pixels. */
export function cellAt(table: TableBox, [x, y]: Point = [0, 0], scale: number): Cell {
  const { xs, ys } = tableEdges(table);
  // With edges 0, 50 and 100, 70 gives rank 1. The last edge is left out, so 120 also gives 1, and
  // -5 gives 0.
  const rank = (edges: readonly number[], at: number) =>
    Math.max(
      0,
      edges.slice(0, -1).findLastIndex(edge => edge <= at),
    );
  return [rank(ys, y / scale - table.y), rank(xs, x / scale - table.x)];
}

/** Row by row. Answers whether a table is being typed. */
export function openNextCell(app: AppWindow, step: 1 | -1) {
  const { typed } = app.get(boxInHand);
  const { box } = typed?.history.present ?? {};
  if (!typed?.cell || box?.kind !== 'table') return false;
  const columns = box.cells[0]?.length ?? 1;
  // With two columns, a step of 1 from [0, 1] gives 2, which is [1, 0].
  const next = typed.cell[0] * columns + typed.cell[1] + step;
  if (next >= 0 && next < columns * box.cells.length)
    openBox(app, box.id, { cell: [Math.floor(next / columns), next % columns] });
  return true;
}
