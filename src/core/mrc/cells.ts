export interface CellGrid {
  columns: number;
  rows: number;
}

/** Of squares with this side, in pixels. */
export const gridOf = ({ width, height }: { width: number; height: number }, side: number): CellGrid => ({
  columns: Math.ceil(width / side),
  rows: Math.ceil(height / side),
});

type Values = Uint8Array | Float32Array;

/** Row by row, then column by column: `along` writes the values of a line, whose cells are `step` apart. */
function inBothDirections<Cells extends Values>(
  { columns, rows }: CellGrid,
  cells: Cells,
  along: (from: Cells, to: Cells, start: number, length: number, step: number) => void,
): Cells {
  const [between, result] = [cells.slice() as Cells, cells.slice() as Cells];
  for (let row = 0; row < rows; row++) along(cells, between, row * columns, columns, 1);
  for (let column = 0; column < columns; column++) along(between, result, column, rows, columns);
  return result;
}

/** For each cell the lowest value of all up to `radius` cells around it. */
export const lowestAround = (grid: CellGrid, cells: Uint8Array, radius: number): Uint8Array =>
  inBothDirections(grid, cells, (from, to, start, length, step) => {
    for (let place = 0; place < length; place++) {
      const last = start + step * Math.min(place + radius, length - 1);
      let lowest = 255;
      for (let at = start + step * Math.max(place - radius, 0); at <= last; at += step) {
        const value = from[at] as number;
        if (value < lowest) lowest = value;
      }
      to[start + step * place] = lowest;
    }
  });

/** For each cell the sum of all up to `radius` cells around it. */
export const sumAround = (grid: CellGrid, cells: Float32Array, radius: number): Float32Array =>
  inBothDirections(grid, cells, (from, to, start, length, step) => {
    for (let place = 0; place < length; place++) {
      const last = start + step * Math.min(place + radius, length - 1);
      let sum = 0;
      for (let at = start + step * Math.max(place - radius, 0); at <= last; at += step) sum += from[at] as number;
      to[start + step * place] = sum;
    }
  });
