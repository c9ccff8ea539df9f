import { groupBy } from '../../../shared/groupBy';
import type { ElementId } from '../pages/exportPage';
import type { BodyLine, BodySegment } from './decorateLines';
import type { TableCell, TableItem, TableRow } from './exportStructure';
import { joinRuns, segmentRuns } from './runs';

/** Of the lines of a page: from the first one to the last one. */
export interface LineRange {
  from: number;
  to: number;
}

export const overlaps = (a: LineRange, b: LineRange) => a.from <= b.to && b.from <= a.to;

/** Lines that follow each other and stand in the same three columns or more. */
export function tableRuns(lines: readonly BodyLine[]): LineRange[] {
  const runs: LineRange[] = [];
  let from = 0;
  for (let to = 0; to < lines.length; to++) {
    const [line, next] = [lines[to] as BodyLine, lines[to + 1]];
    if (next && areAligned(line, next)) continue;
    if (to > from) runs.push({ from, to });
    from = to + 1;
  }
  return runs;
}

function areAligned(a: BodyLine, b: BodyLine) {
  if (a.segments.length < 3 || b.segments.length !== a.segments.length) return false;
  const most = Math.max(12, 2 * a.size);
  return a.segments.every((segment, index) => {
    const other = b.segments[index] as BodySegment;
    const start = Math.abs(segment.x - other.x);
    // Amounts end at one place.
    return Math.min(start, Math.abs(start + segment.width - other.width)) < most;
  });
}

/** Each goes from the first line of a tagged table to its last. Those that share lines with one met before are no tables. */
export function taggedTableRuns(lines: readonly BodyLine[]): (LineRange & { table: ElementId })[] {
  const found = new Map<ElementId, LineRange>();
  lines.forEach((line, index) => {
    for (const { cell } of line.segments) {
      if (cell) found.set(cell.table, { from: found.get(cell.table)?.from ?? index, to: index });
    }
  });
  const runs = [...found].map(([table, range]) => ({ table, ...range }));
  return runs.filter((run, index) => !runs.slice(0, index).some(before => overlaps(before, run)));
}

export function alignedGrid(lines: readonly BodyLine[], header: boolean): TableItem {
  return {
    columns: lines[0]?.segments.length ?? 1,
    rows: lines.map((line, row) => ({
      header: false,
      cells: line.segments.map(segment => ({
        runs: segmentRuns(line, segment),
        size: line.size,
        bold: header && row === 0,
        span: 1,
        ...(segment.shade && { shade: segment.shade }),
      })),
    })),
  };
}

export function taggedGrid(lines: readonly BodyLine[], table: ElementId): TableItem {
  const pieces = lines.flatMap(line =>
    line.segments.flatMap(segment => (segment.cell?.table === table ? [{ line, segment, cell: segment.cell }] : [])),
  );
  const columns = Math.max(1, ...pieces.map(({ cell }) => Math.max(cell.columns, cell.column + cell.span)));
  const rows = [...groupBy(pieces, ({ cell }) => cell.row)].toSorted(([a], [b]) => a - b);

  return {
    columns,
    rows: rows.map(([row, inRow]): TableRow => {
      const places = groupBy(inRow, ({ cell }) => cell.column);
      const cells: TableCell[] = [];
      for (let column = 0; column < columns; ) {
        const [first, ...others] = places.get(column) ?? [];
        if (!first) {
          cells.push({ runs: [], size: 10, bold: false, span: 1 });
          column++;
          continue;
        }
        const runs = segmentRuns(first.line, first.segment);
        for (const { line, segment } of others) joinRuns(runs, segmentRuns(line, segment));
        const span = Math.min(Math.max(1, first.cell.span), columns - column);
        const size = Math.max(first.line.size, ...others.map(({ line }) => line.size));
        const { shade } = first.segment;
        cells.push({ runs, size, bold: first.cell.header, span, ...(shade && { shade }) });
        column += span;
      }
      return { header: row === 0 && inRow.every(({ cell }) => cell.header), cells };
    }),
  };
}
