import { clamp } from '../../../shared/clamp';
import type { Rect } from '../../document/geometry';
import type { PdfWord } from '../../exports/pages/exportPage';
import { wordGrid } from '../../exports/spreadsheet/wordGrid';
import { linesInCell } from '../layout/boxObjects';
import { toHalf } from '../textRules/paragraphStyles';
import type { TableBox } from './advancedExtras';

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
  const heights = words.map(({ height }) => height).sort((a, b) => a - b);
  const printed = heights[Math.floor(heights.length / 2)] ?? 0;
  const table = {
    cells,
    size: clamp(toHalf(SMALLER * printed), LEAST_SIZE, MOST_SIZE),
    colWidths: sharesOf(xs, x2 - x1),
    rowHeights: sharesOf(ys, y2 - y1),
  };
  return { ...table, size: sizeInLines(table, x2 - x1, y2 - y1) };
}

/** Each cell was one line, and stays so as far as its letters can be made smaller. */
function sizeInLines(table: Printed, width: number, height: number) {
  const box: TableBox = { ...table, id: '', page: '', kind: 'table', x: 0, y: 0, width, height };
  const isBroken = (size: number) =>
    table.cells.some((row, r) => row.some((_, c) => linesInCell({ ...box, size }, [r, c]).text.includes('\n')));
  let { size } = table;
  while (size > LEAST_SIZE && isBroken(size)) size -= 0.5;
  return size;
}
