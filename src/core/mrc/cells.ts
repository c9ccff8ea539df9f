/** One value for each square of a page, row by row. */
export type Cells = Float32Array;

export interface CellGrid {
  /** Of a cell, in pixels. */
  side: number;
  columns: number;
  rows: number;
}

export const gridOf = ({ width, height }: { width: number; height: number }, side: number): CellGrid => ({
  side,
  columns: Math.ceil(width / side),
  rows: Math.ceil(height / side),
});

export const emptyCells = ({ columns, rows }: CellGrid, value = 0): Cells =>
  new Float32Array(columns * rows).fill(value);

/** What `join` makes of each cell and all up to `radius` cells around it, in both directions. */
export function aroundCells(
  grid: CellGrid,
  cells: Cells,
  radius: number,
  join: (a: number, b: number) => number,
): Cells {
  const { columns, rows } = grid;
  const along = (from: Cells, lines: number, length: number, lineStep: number, step: number) => {
    const to = emptyCells(grid);
    for (let line = 0; line < lines; line++) {
      for (let place = 0; place < length; place++) {
        const last = lineStep * line + step * Math.min(place + radius, length - 1);
        let at = lineStep * line + step * Math.max(place - radius, 0);
        let value = from[at] as number;
        for (at += step; at <= last; at += step) value = join(value, from[at] as number);
        to[lineStep * line + step * place] = value;
      }
    }
    return to;
  };
  return along(along(cells, rows, columns, columns, 1), columns, rows, 1, columns);
}

export const sum = (a: number, b: number) => a + b;
