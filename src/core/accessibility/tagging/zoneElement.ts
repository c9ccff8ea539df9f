import { clamp } from '../../../shared/clamp';
import { groupBy } from '../../../shared/groupBy';
import { setEntry } from '../../pdf/objects';
import type { PDFRef } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import { ZONE_KEY } from '../../structure/ownKeys';
import type { ReadingZone, TableCell, TableGrid } from '../zones/readingZone';
import { zoneBounds } from '../zones/readingZones';
import { cellAtPoint, createTable, headerScope } from '../zones/tableGrid';
import { listItems } from './groupBlocks';
import type { MarkedItem, PageZone } from './markedItem';
import { itemPoint } from './markSheet';
import type { PageElements } from './pageElements';

/** From 1 up to the level that the user has chosen. */
const range = (level: number) => Array.from({ length: level }, (_, index) => index + 1);

/** What a zone is, with the content that lies in it. */
export function zoneElement(page: PageElements, zone: PageZone, items: readonly MarkedItem[], body: number): PDFRef {
  const { ref, dict } = made(page, zone, items, body);
  setEntry(dict, ZONE_KEY, textString(zone.id));
  return ref;
}

function made(page: PageElements, zone: PageZone, items: readonly MarkedItem[], body: number) {
  const { top, report } = page.tree;
  const alt = zone.alt?.trim();
  switch (zone.type) {
    case 'Figure':
    case 'Formula':
      return page.illustration(zone.type, top, items, zoneBounds(zone), alt, undefined, zone.figure);
    case 'FigureCaption': {
      const { figure = [], text = [] } = Object.fromEntries(groupBy(items, item => item.kind));
      return page.illustration('Figure', top, figure, zoneBounds(zone), alt, ref =>
        text.length ? [page.element('Caption', ref, caption => page.content(text, caption)).ref] : [],
      );
    }
    case 'L':
      report.lists++;
      return page.element('L', top, list => listItems(items, body).map(item => listItem(page, list, item)));
    case 'Table':
      report.tables++;
      return table(page, zone, items);
    default:
      if (zone.type === 'P') report.paragraphs++;
      else report.headings++;
      if (/^H\d$/.test(zone.type)) page.tree.headings = range(Number(zone.type[1]));
      return page.element(zone.type, top, ref => page.content(items, ref));
  }
}

function listItem(page: PageElements, list: PDFRef, items: readonly MarkedItem[]) {
  const labels = items.filter(item => item.label);
  const parts: [role: string, items: readonly MarkedItem[]][] =
    labels.length && labels.length < items.length
      ? [
          ['Lbl', labels],
          ['LBody', items.filter(item => !item.label)],
        ]
      : [['LBody', items]];
  return page.element('LI', list, ref =>
    parts.map(([role, held]) => page.element(role, ref, part => page.content(held, part)).ref),
  ).ref;
}

/** The cells of each row with their content; nothing where the table has none. */
function rowsOf(zone: ReadingZone, items: readonly MarkedItem[]) {
  const grid = zone.table ?? createTable(1, 1);
  // A grid from a damaged file may have cells elsewhere. What would lie in them is not to be lost.
  const cells = grid.cells
    .filter(({ row }) => row >= 0 && row < grid.rows)
    .toSorted((a, b) => a.row - b.row || a.col - b.col);
  const known = new Set(cells);
  const content = groupBy(items, item => {
    const cell = cellUnder(zone, grid, item);
    return cell && known.has(cell) ? cell : cells[0];
  });
  return Array.from(groupBy(cells, cell => cell.row).values(), row =>
    row.map(cell => ({ cell, held: content.get(cell) ?? [] })),
  );
}

function table(page: PageElements, zone: ReadingZone, items: readonly MarkedItem[]) {
  const rows = rowsOf(zone, items);
  return page.element('Table', page.tree.top, ref =>
    rows.length
      ? rows.map(
          row => page.element('TR', ref, line => row.map(({ cell, held }) => tableCell(page, line, cell, held))).ref,
        )
      : page.content(items, ref),
  );
}

/** Titles and the numbers of their pages: each row is an item. */
export const tableOfContents = (page: PageElements, zone: ReadingZone, items: readonly MarkedItem[]): PDFRef =>
  page.element('TOC', page.tree.top, ref =>
    rowsOf(zone, items).map(
      row =>
        page.element('TOCI', ref, line =>
          page.content(
            row.flatMap(({ held }) => held),
            line,
          ),
        ).ref,
    ),
  ).ref;

function cellUnder({ rect }: ReadingZone, grid: TableGrid, item: MarkedItem) {
  const [x1, y1, x2, y2] = rect;
  const [x, y] = itemPoint(item);
  return cellAtPoint(rect, grid, clamp(x, x1, x2), clamp(y, y1, y2));
}

function tableCell(page: PageElements, line: PDFRef, cell: TableCell, items: readonly MarkedItem[]) {
  const { cells } = page.tree;
  const { ref, dict } = page.element(cell.header ? 'TH' : 'TD', line, owner => page.content(items, owner));
  const attributes = {
    Scope: headerScope(cell),
    RowSpan: cell.rowSpan > 1 ? cell.rowSpan : undefined,
    ColSpan: cell.colSpan > 1 ? cell.colSpan : undefined,
    Headers: cell.headers?.length ? cell.headers.map(textString) : undefined,
  };
  if (Object.values(attributes).some(Boolean)) setEntry(dict, 'A', { O: 'Table', ...attributes });
  if (cell.id && !cells.has(cell.id)) {
    cells.set(cell.id, ref);
    setEntry(dict, 'ID', textString(cell.id));
  }
  return ref;
}
