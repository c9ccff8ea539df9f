export interface Cell {
  rowSpan: number;
  colSpan: number;
}

/** No table has more columns; a damaged file may claim so. */
const MOST_COLUMNS = 10_000;

/** How many places of the grid each row fills, with those that cells of the rows above reach into. */
export function rowWidths(rows: readonly (readonly Cell[])[]): number[] {
  const taken = rows.map(() => new Set<number>());
  for (const [index, cells] of rows.entries()) {
    let column = 0;
    for (const { rowSpan, colSpan } of cells) {
      while (taken[index]?.has(column)) column++;
      const end = column + Math.min(colSpan, MOST_COLUMNS);
      for (const row of taken.slice(index, index + rowSpan))
        for (let place = column; place < end; place++) row.add(place);
      column = end;
    }
  }
  return taken.map(({ size }) => size);
}

export const isRegular = (rows: readonly (readonly Cell[])[]) => new Set(rowWidths(rows)).size <= 1;
