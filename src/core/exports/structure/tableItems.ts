import { groupBy } from '../../../shared/groupBy';
import type { CellPlace } from '../../tables/cellPlace';
import type { ElementId } from '../pages/exportPage';
import { endOf } from '../pages/segments';
import { type Band, isIn, placeIn, sharesOf } from './bands';
import type { BodyLine, BodySegment } from './decorateLines';
import type { Alignment, StyledRun, TableCell, TableItem, TableRow } from './exportStructure';
import type { FoundTable, LineRange } from './findTablesInLines';
import { isItem } from './itemStart';
import { joinRuns, segmentRuns, textOf, widthOf } from './runs';
import { beginsSmall } from './sentences';

/** Where the text of a column begins and ends. */
export interface ColumnEdges {
  left: number;
  right: number;
}

interface Placed {
  line: BodyLine;
  segment: BodySegment;
  column: number;
  span: number;
}

/**
 * Each range goes from the first line of a tagged table to its last. Tables that share lines with one met before are
 * none.
 */
export function taggedTables(lines: readonly BodyLine[]): (LineRange & { table: ElementId })[] {
  const found = new Map<ElementId, LineRange>();
  lines.forEach((line, index) => {
    for (const { cell } of line.segments) {
      if (cell) found.set(cell.table, { from: found.get(cell.table)?.from ?? index, to: index });
    }
  });
  const runs = [...found].map(([table, range]) => ({ table, ...range }));
  return runs.filter((run, index) => !runs.slice(0, index).some(({ from, to }) => from <= run.to && run.from <= to));
}

export function foundTable(
  lines: readonly BodyLine[],
  { bands, edges }: Pick<FoundTable, 'bands' | 'edges'>,
  { left, right }: ColumnEdges,
): TableItem {
  const isParties = !!lines[0]?.party;
  const rows = rowsOf(lines, bands, edges);
  const alignments = bands.map((band, column) => alignmentOf(rows.slice(1).flat(), band, column));
  const hasNumbers = rows.slice(1).some(row => row.some(({ segment }) => /\d/.test(segment.text)));
  return {
    columns: bands.length,
    shares: sharesOf(bands, left, right),
    bordered: edges.length > 0 || bands.length > 2,
    rows: rows.map((row, index) => ({
      header: false,
      cells: cellsOf(row, bands.length, {
        bold:
          index === 0 &&
          !isParties &&
          bands.length > 2 &&
          hasNumbers &&
          !row.some(({ segment }) => /^[\d\s.,€%-]+$/.test(segment.text)),
        alignments,
      }),
    })),
  };
}

/** The lines of each row: drawn lines tell where it ends, or else the text. */
function rowsOf(lines: readonly BodyLine[], bands: readonly Band[], edges: readonly number[]): Placed[][] {
  const inner = edges.filter(edge => edge < (lines[0]?.y ?? 0) && edge > (lines.at(-1)?.y ?? 0));
  const full = lines.filter(({ segments }) => segments.length > 1).length;
  const isRuled = inner.length > 0 && inner.length + 1 >= full / 2;
  const rows: Placed[][] = [];
  let above: BodyLine | undefined;
  for (const line of lines) {
    const placed = line.segments.map(segment => ({ line, segment, ...placeIn(bands, segment) }));
    const row = rows.at(-1);
    const isParted = above && inner.some(edge => edge > line.y && edge < (above?.y ?? 0));
    const goesOn = row && above && !(isRuled && isParted) && runsOn(row, placed, bands, isRuled);
    if (goesOn) row.push(...placed);
    else rows.push(placed);
    above = line;
  }
  return rows;
}

/** Whether a line goes on in the cells of the row: they had no room for its words, or it is in the middle of a sentence. */
function runsOn(row: readonly Placed[], next: readonly Placed[], bands: readonly Band[], isRuled: boolean) {
  const columns = new Set(row.map(({ column }) => column));
  if (next.length < columns.size && isRuled) return true;
  const going = next.filter(({ line, segment, column }) => {
    const above = row.findLast(placed => placed.column === column);
    if (!above || above.line.y - line.y > 1.6 * line.size) return false;
    const isFull = endOf(above.segment) + firstWordWidth(segment) > (bands[column] as Band).x2 + 0.5 * line.size;
    return next.length < columns.size ? isFull || beginsSmall(segment.text) : isFull;
  });
  return next.length < columns.size ? going.length === next.length : isRuled && going.length >= next.length / 2;
}

export function firstWordWidth({ text, width }: BodySegment) {
  const [word = text] = text.split(' ');
  return (widthOf(`${word} `) / (widthOf(text) || 1)) * width;
}

/** Amounts end at one place. Those of one width also start at one: then their heading tells on which side they stand. */
function alignmentOf(placed: readonly Placed[], { x1, x2 }: Band, column: number): Alignment | undefined {
  const inColumn = placed.filter(({ span, ...other }) => other.column === column && span === 1);
  if (inColumn.length < 2) return undefined;
  const starts = inColumn.map(({ segment }) => segment.x - x1);
  const ends = inColumn.map(({ segment }) => x2 - segment.x - segment.width);
  const spread = (values: number[]) => Math.max(...values) - Math.min(...values);
  const isCentered = inColumn.every((_, index) => Math.abs((starts[index] ?? 0) - (ends[index] ?? 0)) < 6);
  if (spread(starts) < 3) {
    if (spread(ends) >= 3 || Math.min(...starts) < 6) return undefined;
    if (!isCentered) return Math.min(...starts) > Math.max(...ends) ? 'right' : undefined;
  } else if (spread(ends) < 3) return 'right';
  return isCentered ? 'center' : undefined;
}

/** The items of a list stay below each other. */
function joinLine(runs: StyledRun[], next: readonly StyledRun[]) {
  if (isItem(textOf(next))) runs.push({ text: '\n' }, ...next);
  else joinRuns(runs, next);
}

interface CellLook {
  bold: boolean;
  alignments?: readonly (Alignment | undefined)[];
}

function cellsOf(row: readonly Placed[], columns: number, { bold, alignments }: CellLook): TableCell[] {
  const places = groupBy(row, ({ column }) => column);
  const cells: TableCell[] = [];
  for (let column = 0; column < columns; ) {
    const inCell = places.get(column);
    const [first] = inCell ?? [];
    if (!inCell || !first) {
      cells.push({ runs: [], size: 10, bold: false, span: 1 });
      column++;
      continue;
    }
    let span = Math.min(Math.max(1, ...inCell.map(placed => placed.span)), columns - column);
    // What stands in the next column has its own cell.
    while (span > 1 && Array.from({ length: span - 1 }, (_, index) => column + 1 + index).some(at => places.has(at)))
      span--;
    const shade = first.segment.shade;
    const [runs, ...others] = inCell.map(({ line, segment }) => segmentRuns(line, segment, !!shade));
    for (const other of others) joinLine(runs ?? [], other);
    const size = Math.max(...inCell.map(({ line, segment }) => segment.size ?? line.size));
    const align = alignments?.[column];
    cells.push({ runs: runs ?? [], size, bold, span, ...(align && span === 1 && { align }), ...(shade && { shade }) });
    column += span;
  }
  return cells;
}

interface TaggedPiece {
  line: BodyLine;
  segment: BodySegment;
  cell: CellPlace;
}

/** Where the texts of each column stand that lie in no other. */
const bandsOfCells = (pieces: readonly TaggedPiece[], columns: number) =>
  Array.from({ length: columns }, (_, column): Band => {
    const single = pieces.filter(({ cell }) => cell.column === column && cell.span === 1).map(({ segment }) => segment);
    return { x1: Math.min(...single.map(({ x }) => x)), x2: Math.max(...single.map(endOf)) };
  });

/** Browsers tag no empty cells, so what follows one counts as too far to the left. Whole rows tell where it stands. */
function besideEmptyCells(pieces: readonly TaggedPiece[], columns: number): readonly TaggedPiece[] {
  const rows = groupBy(pieces, ({ cell }) => cell.row);
  const isWhole = (row: readonly TaggedPiece[]) => row.some(({ cell }) => cell.column + cell.span === columns);
  const whole = [...rows.values()].filter(isWhole);
  if (whole.length === rows.size) return pieces;
  const bands = bandsOfCells(whole.flat(), columns);
  const places = new Map<TaggedPiece, number>();
  for (const row of rows.values()) {
    if (isWhole(row)) continue;
    let free = columns;
    for (const [column, inCell] of [...groupBy(row, ({ cell }) => cell.column)].toSorted(([a], [b]) => b - a)) {
      const suits = (band: Band, at: number) =>
        at >= column && at < free && inCell.some(({ segment }) => isIn(segment, band));
      free = Math.max(column, bands.findIndex(suits));
      for (const piece of inCell) places.set(piece, free);
    }
  }
  return pieces.map(piece => ({ ...piece, cell: { ...piece.cell, column: places.get(piece) ?? piece.cell.column } }));
}

export function taggedTable(lines: readonly BodyLine[], table: ElementId, { left, right }: ColumnEdges): TableItem {
  const tagged = lines.flatMap(line =>
    line.segments.flatMap(segment => (segment.cell?.table === table ? [{ line, segment, cell: segment.cell }] : [])),
  );
  const columns = Math.max(1, ...tagged.map(({ cell }) => Math.max(cell.columns, cell.column + cell.span)));
  const pieces = besideEmptyCells(tagged, columns);
  const bands = bandsOfCells(pieces, columns);
  const isKnown = bands.every(({ x1 }, index) => x1 < Infinity && x1 >= (bands[index - 1]?.x1 ?? -Infinity));
  const top = Math.min(...pieces.map(({ cell }) => cell.row));
  const headers = pieces.filter(({ cell }) => cell.row === top).length;
  const placed = pieces.map(({ line, segment, cell: { column, span } }) => ({ line, segment, column, span }));
  const alignments = isKnown ? bands.map((band, column) => alignmentOf(placed.slice(headers), band, column)) : [];
  const rows = [...groupBy(pieces, ({ cell }) => cell.row)].toSorted(([a], [b]) => a - b);
  return {
    columns,
    ...(isKnown && { shares: sharesOf(bands, left, right) }),
    bordered: true,
    rows: rows.map(([row, inRow]): TableRow => {
      const isHeader = inRow.every(({ cell }) => cell.header);
      const cells = cellsOf(
        inRow.map(({ line, segment, cell: { column, span } }) => ({ line, segment, column, span })),
        columns,
        { bold: false, alignments },
      );
      const headerCells = new Set(inRow.flatMap(({ cell }) => (cell.header ? [cell.column] : [])));
      let column = 0;
      return {
        header: row === 0 && isHeader,
        cells: cells.map(cell => {
          const bold = headerCells.has(column);
          column += cell.span;
          return bold && textOf(cell.runs) ? { ...cell, bold } : cell;
        }),
      };
    }),
  };
}
