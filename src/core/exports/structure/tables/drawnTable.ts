import { groupBy } from '../../../../shared/groupBy';
import type { CellPlace } from '../../../tables/cellPlace';
import type { DrawnTable } from '../../../tables/findDrawnTables';
import type { DocxPage } from '../../pages/exportPage';
import { endOf } from '../../pages/segments';
import type { BodyLine } from '../decorateLines';
import { ALL_SIDES } from '../exportStructure';
import type { Piece, TableGrid } from './gridTable';
import { partRows } from './partRows';

/** By how many stretches each of its lines has. */
const isForm = (lines: readonly number[]) =>
  lines.length > 5 && lines.filter(length => length > 1).length > lines.length / 2;

/** How far a text beside a table may reach into it, in points. */
const NEAR = 3;

/** Of a cell, on average: texts below each other that have more are framed paragraphs. */
const MOST_LINES = 5;

/** Lines of a form in one frame are no cell, nor is the frame around a text a table: these stay lines. */
export function withoutFrames(page: DocxPage): DocxPage {
  const { drawnTables = [], lines } = page;
  const frames = new Set<string>();
  for (const { table } of drawnTables) {
    const cells = new Map<CellPlace, number[]>();
    for (const { segments } of lines) {
      for (const [cell, inCell] of groupBy(segments, segment => segment.cell)) {
        if (cell?.table === table) cells.set(cell, [...(cells.get(cell) ?? []), inCell.length]);
      }
    }
    const all = [...cells.values()];
    const inForms = all.filter(isForm).flat().length;
    const isOneColumn = new Set([...cells.keys()].map(({ column }) => column)).size < 2;
    const isText = cells.size < 2 || (isOneColumn && all.flat().length > MOST_LINES * cells.size);
    if (isText || inForms > all.flat().length / 2) frames.add(table);
  }
  if (!frames.size) return page;
  return {
    ...page,
    drawnTables: drawnTables.filter(({ table }) => !frames.has(table)),
    lines: lines.map(line => ({
      ...line,
      segments: line.segments.map(({ cell, ...segment }) =>
        cell && !frames.has(cell.table) ? { ...segment, cell } : segment,
      ),
    })),
  };
}

/** A table as its lines show it, with the cells that are still to be filled in. */
export function drawnTable(lines: readonly BodyLine[], { table, xs, ys, cells }: DrawnTable): TableGrid {
  const texts = new Map<string, Piece[]>();
  for (const line of lines) {
    for (const segment of line.segments) {
      if (segment.cell?.table !== table) continue;
      const place = `${segment.cell.row} ${segment.cell.column}`;
      texts.set(place, [...(texts.get(place) ?? []), { line, segment }]);
    }
  }
  return partRows({
    xs,
    ys,
    cells: cells.map(({ row, column, span, down }) => ({
      row,
      column,
      span,
      down,
      pieces: texts.get(`${row} ${column}`) ?? [],
    })),
    borders: 'all',
  });
}

/** Texts that stand beside the rows of a table, as those of a form do beside its boxes, with the lines that are left. */
export function withTextBeside(grid: TableGrid, lines: readonly BodyLine[]): { grid: TableGrid; left: BodyLine[] } {
  const { xs, ys } = grid;
  const [start, end, top, bottom] = [xs[0] ?? 0, xs.at(-1) ?? 0, ys[0] ?? 0, ys.at(-1) ?? 0];
  const inRows = new Set(grid.cells.flatMap(({ pieces }) => pieces.map(({ line }) => line.y)));
  const beside = lines.filter(({ y }) => y < top && y > bottom);
  if (!beside.length || beside.filter(({ y }) => inRows.has(y)).length < beside.length / 2)
    return { grid, left: [...lines] };

  const sides: Piece[][] = [[], []];
  const left = lines.flatMap(line => {
    if (!beside.includes(line)) return [line];
    const others = line.segments.filter(segment => {
      const side = endOf(segment) < start + NEAR ? sides[0] : segment.x > end - NEAR ? sides[1] : undefined;
      side?.push({ line, segment });
      return !side;
    });
    return others.length ? [{ ...line, segments: others }] : [];
  });
  const [before = [], after = []] = sides;
  const moved = before.length ? 1 : 0;
  const cellsOf = (pieces: readonly Piece[], column: number) =>
    pieces.length
      ? ys.slice(1).map((edge, row) => ({
          row,
          column,
          span: 1,
          down: 1,
          open: ALL_SIDES,
          pieces: pieces.filter(({ line: { y } }) => y < (ys[row] ?? 0) && y >= edge),
        }))
      : [];
  return {
    grid: {
      ...grid,
      xs: [
        ...(moved ? [Math.min(...before.map(({ segment }) => segment.x)) - NEAR] : []),
        ...xs,
        ...(after.length ? [Math.max(...after.map(({ segment }) => endOf(segment))) + NEAR] : []),
      ],
      cells: [
        ...cellsOf(before, 0),
        ...grid.cells.map(cell => ({ ...cell, column: cell.column + moved })),
        ...cellsOf(after, xs.length - 1 + moved),
      ],
    },
    left,
  };
}
