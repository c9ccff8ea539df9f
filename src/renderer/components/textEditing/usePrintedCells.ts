import { useEffect, useRef } from 'react';
import type { Point } from '../../../core/geometry/geometry';
import type { DrawnTable } from '../../../core/tables/findDrawnTables';
import { printedTables } from '../../pdf/editing/pageObjects';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { whenFound } from '../kit/whenFound';
import { printedCellAt } from './shownTables';

/** Gives what tells the cell of a printed table at a point of the page: none until the tables have been found. */
export function usePrintedCells({ page, source }: PageFrame) {
  const tables = useRef<readonly DrawnTable[]>([]);
  const { pageIndex } = page;
  useEffect(
    () =>
      whenFound(printedTables(source, pageIndex), found => {
        tables.current = found;
      }),
    [source, pageIndex],
  );
  return (point: Point) => printedCellAt(point, tables.current, page);
}
