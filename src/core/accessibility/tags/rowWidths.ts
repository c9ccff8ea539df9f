export interface Cell {
  rowSpan: number;
  colSpan: number;
}

/** How many places of the table's grid each row takes, those included that cells of earlier rows reach into. */
export function rowWidths(rows: readonly (readonly Cell[])[]): number[] {
  const taken = rows.map(() => new Set<number>());
  for (const [index, cells] of rows.entries()) {
    let column = 0;
    for (const { rowSpan, colSpan } of cells) {
      while (taken[index]?.has(column)) column++;
      for (const row of taken.slice(index, index + rowSpan)) {
        for (let place = column; place < column + colSpan; place++) row.add(place);
      }
      column += colSpan;
    }
  }
  return taken.map(({ size }) => size);
}
