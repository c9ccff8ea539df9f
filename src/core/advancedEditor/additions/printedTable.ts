import { clamp } from '../../../shared/clamp';
import type { PdfWord } from '../../exports/pages/exportPage';
import { cellFinder, type DrawnTable } from '../../exports/pages/findDrawnTables';
import { wordGrid } from '../../exports/spreadsheet/wordGrid';
import type { Rect, Size } from '../../geometry/geometry';
import { grownTable, linesInCell } from '../layout/boxObjects';
import { toHalf } from '../textRules/paragraphStyles';
import type { Cell, TableBox } from './advancedExtras';

const [LEAST_SIZE, MOST_SIZE] = [6, 24];
/** Of the printed letters: cells have margins. */
const SMALLER = 0.9;

/** From the first edge to the last, with one in the middle of each gap between neighbours. */
function edgesBetween(items: readonly (readonly [near: number, far: number])[], first: number, last: number) {
  const between = items.slice(1).map(([near], index) => ((items[index]?.[1] ?? near) + near) / 2);
  return [first, ...between, last];
}

const sharesOf = (edges: readonly number[], length: number) =>
  edges.slice(1).map((edge, index) => Math.max(1, Math.abs(edge - (edges[index] ?? 0))) / length);

type Printed = Pick<TableBox, 'cells' | 'size' | 'colWidths' | 'rowHeights'>;

/** The table that was printed in a zone of an upright page, by the words there. Null for what is none. */
export function printedTable(words: readonly PdfWord[], zone: Rect): Printed | null {
  const { cells, columns, rows } = wordGrid(words);
  if (rows.length < 2 && columns.length < 2) return null;
  const [x1, y1, x2, y2] = zone;
  const xs = edgesBetween(
    columns.map(({ left, right }) => [left, right]),
    x1,
    x2,
  );
  const ys = edgesBetween(
    rows.map(({ top, bottom }) => [top, bottom]),
    y2,
    y1,
  );
  const table = {
    cells,
    size: sizeOf(words),
    colWidths: sharesOf(xs, x2 - x1),
    rowHeights: sharesOf(ys, y2 - y1),
  };
  // Whether a cell was one line.
  const isLine = (box: TableBox, cell: Cell) => !linesInCell(box, cell).text.includes('\n');
  return { ...table, size: fittingSize(table, { width: x2 - x1, height: y2 - y1 }, isLine) };
}

function sizeOf(words: readonly PdfWord[]) {
  const heights = words.map(({ height }) => height).sort((a, b) => a - b);
  return clamp(toHalf(SMALLER * (heights[Math.floor(heights.length / 2)] ?? 0)), LEAST_SIZE, MOST_SIZE);
}

/** A printed table by its rules, where it has them: a cell then keeps all of its lines. */
export function ruledTable(words: readonly PdfWord[], { xs, ys, cells, table }: DrawnTable): Printed {
  const texts = ys.slice(1).map(() => xs.slice(1).map(() => ''));
  const cellAt = cellFinder([{ xs, ys, cells, table }]);
  for (const { text, x, y, width, height } of words.toSorted((a, b) => b.y - a.y || a.x - b.x)) {
    const { row = 0, column = 0 } = cellAt?.(x + width / 2, y + height / 4) ?? {};
    const line = texts[row] as string[];
    line[column] = line[column] ? `${line[column]} ${text}` : text;
  }
  const [width, height] = [(xs.at(-1) ?? 0) - (xs[0] ?? 0), (ys[0] ?? 0) - (ys.at(-1) ?? 0)];
  const found = { cells: texts, size: sizeOf(words), colWidths: sharesOf(xs, width), rowHeights: sharesOf(ys, height) };
  return { ...found, size: fittingSize(found, { width, height }, (box, cell) => grownTable(box, cell) === box) };
}

/** Letters are made smaller until each cell is as it should be, or they can't be any smaller. */
function fittingSize(table: Printed, size: Size, fits: (box: TableBox, cell: Cell) => boolean) {
  const place = { id: '', page: '', kind: 'table', x: 0, y: 0, ...size } as const;
  const isWrong = (size: number) => {
    const box: TableBox = { ...table, ...place, size };
    return table.cells.some((row, r) => row.some((_, c) => !fits(box, [r, c])));
  };
  let { size: found } = table;
  while (found > LEAST_SIZE && isWrong(found)) found -= 0.5;
  return found;
}
