import type { ReadingZone, TableGrid } from '../../../../core/accessibility/zones/readingZone';
import { columnEdges, rowEdges } from '../../../../core/accessibility/zones/tableGrid';
import { type Matrix, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { type Box, boxOfRect } from '../../../../core/viewer/pageLayout';

export interface EdgeHandle {
  axis: 'col' | 'row';
  /** Among all limits of the grid: the first inner one is 1. */
  index: number;
  /** On the screen; without a width or without a height. */
  line: Box;
}

/** For the limits between the columns of a table, from the left, then for those between its rows, from the top. */
export function edgeHandles({ rect }: ReadingZone, table: TableGrid, toScreen: Matrix): EdgeHandle[] {
  const [x1, y1, x2, y2] = rect;
  const handles = (axis: EdgeHandle['axis'], edges: readonly number[], lineAt: (edge: number) => Rect) =>
    edges
      .slice(1, -1)
      .map((edge, at) => ({ axis, index: at + 1, line: boxOfRect(transformRect(toScreen, lineAt(edge))) }));
  const columnAt = (edge: number) => x1 + edge * (x2 - x1);
  const rowAt = (edge: number) => y2 - edge * (y2 - y1);
  return [
    ...handles('col', columnEdges(table), edge => [columnAt(edge), y1, columnAt(edge), y2]),
    ...handles('row', rowEdges(table), edge => [x1, rowAt(edge), x2, rowAt(edge)]),
  ];
}
