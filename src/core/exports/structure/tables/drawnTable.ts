import { groupBy } from '../../../../shared/groupBy';
import type { CellPlace } from '../../../tables/cellPlace';
import type { DrawnTable } from '../../../tables/findDrawnTables';
import type { DocxPage } from '../../pages/exportPage';
import type { BodyLine } from '../decorateLines';
import type { Piece, TableGrid } from './gridTable';

/** By how many stretches each of its lines has. */
const isForm = (lines: readonly number[]) =>
  lines.length > 5 && lines.filter(length => length > 1).length > lines.length / 2;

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
  return {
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
  };
}
