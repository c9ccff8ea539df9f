import type { TableItem } from '../structure/exportStructure';
import { u16, wpdGroup, zeros } from './wpdFile';
import type { WpdWriter } from './wpdWriter';

/** WordPerfect knows no wider tables. */
export const MOST_COLUMNS = 32;

/** The lines around the cells of a row: thick at the edge of the table. */
export function rowGeometry(row: number, rows: number, columns: number): number[] {
  const top = row === 0 ? 2 : 1;
  const bottom = row === rows - 1 ? 2 : 0;
  const edges = Array.from({ length: columns }, (_, column) => {
    const left = column === 0 ? 2 : 1;
    const right = column === columns - 1 ? 2 : 0;
    return [top + 8 * left, bottom + 8 * right];
  });
  return [3, ...u16(368), 128 + 2 * columns, ...edges.flat()];
}

/** The width is that of the whole table, in the units of WordPerfect. */
export function writeTable(writer: WpdWriter, { columns, rows, widths: points }: TableItem, width: number) {
  const unit = width / points.reduce((sum, each) => sum + each, 0);
  const widths = points.map(each => Math.max(240, Math.round(each * unit)));
  writer.write(
    ...wpdGroup(0xd2, 11, [
      ...u16(0, columns),
      ...zeros(20 + 5 * columns),
      ...u16(0, columns),
      ...zeros(20),
      ...u16(...widths, ...zeros(columns)),
      ...zeros(columns),
    ]),
  );
  const geometry = (row: number) => rowGeometry(row, rows.length, columns);
  rows.forEach(({ cells }, row) => {
    writer.write(...wpdGroup(0xdc, 1, [...geometry(0), ...geometry(row), ...u16(200)]));
    let column = 0;
    for (const cell of cells) {
      const span = Math.max(1, Math.min(cell.span, columns - column));
      writer.write(...wpdGroup(0xdc, 0, [0, column, span & 127, 1, ...zeros(7)]));
      for (const run of cell.runs) writer.run(run, cell.size);
      writer.write(0x0a);
      column += span;
    }
  });
  const end = [...geometry(rows.length - 1), ...u16(rows.length - 1, 568, 0), columns];
  writer.write(...wpdGroup(0xdc, 2, end));
}
