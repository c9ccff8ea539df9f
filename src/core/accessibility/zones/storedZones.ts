import { compact, unlessEmpty } from '../../../shared/compact';
import { isRecord, parseJson } from '../../../shared/json';
import { type Fields, flag, listOf, rect, shownText } from '../../document/soundValues';
import { setEntry, textAt } from '../../pdf/objects';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import { CELL_SCOPES, type ReadingZone, type TableCell, type TableGrid, ZONE_TYPES } from './readingZone';
import { createTable, MOST_COLUMNS, MOST_ROWS } from './tableGrid';

/** Of a page: the zones that the user has given it, as JSON. */
const ZONES_KEY = 'OPdfZones';

/** The zones of a document, by page index. */
export type StoredZones = ReadonlyMap<number, readonly ReadingZone[]>;

export const storedZonesOf = (doc: PDFDocument): StoredZones =>
  new Map(
    doc.getPages().flatMap((page, index) => {
      const zones = readStoredZones(page);
      return zones ? [[index, zones] as const] : [];
    }),
  );

/** An empty list removes the entry. */
export const writeStoredZones = ({ node }: PDFPage, zones: readonly ReadingZone[]) =>
  setEntry(node, ZONES_KEY, zones.length ? textString(JSON.stringify(zones)) : undefined);

/** Undefined for a page that has none. Anyone can write the entry: what makes no sense is left out. */
export function readStoredZones({ node }: PDFPage): readonly ReadingZone[] | undefined {
  const ids = new Set<string>();
  const zones = listOf(parseJson(textAt(node, ZONES_KEY)), stored => {
    const zone = isRecord(stored) ? zoneOf(stored) : undefined;
    if (!zone || ids.has(zone.id)) return undefined;
    ids.add(zone.id);
    return zone;
  });
  return unlessEmpty(zones);
}

function zoneOf(stored: Fields): ReadingZone | undefined {
  const id = idOf(stored.id);
  const place = rect(stored.rect);
  const type = ZONE_TYPES.find(known => known === stored.type);
  if (!id || !place || !type) return undefined;
  const table = isRecord(stored.table) ? gridOf(stored.table) : undefined;
  const isTable = type === 'Table';
  return compact({
    id,
    rect: place,
    type,
    parts: isTable ? undefined : unlessEmpty(listOf(stored.parts, rect)),
    table: table ?? (isTable ? createTable(1, 1) : undefined),
    alt: shownText(stored.alt),
  });
}

/** Also the form of the ids that cells have. */
const idOf = (value: unknown) => (typeof value === 'string' && /^[\w.:-]{1,64}$/.test(value) ? value : undefined);

const wholeIn = (value: unknown, least: number, most: number) =>
  Number.isInteger(value) && (value as number) >= least && (value as number) <= most ? (value as number) : undefined;

/** Nothing unless each square has exactly one cell. */
function gridOf(stored: Fields): TableGrid | undefined {
  const rows = wholeIn(stored.rows, 1, MOST_ROWS);
  const cols = wholeIn(stored.cols, 1, MOST_COLUMNS);
  if (!rows || !cols) return undefined;
  const cells = listOf(stored.cells, cell => (isRecord(cell) ? cellOf(cell, rows, cols) : undefined));
  const squares = cells.reduce((sum, { rowSpan, colSpan }) => sum + rowSpan * colSpan, 0);
  if (squares !== rows * cols) return undefined;
  const covered = new Uint8Array(squares);
  for (const { row, col, rowSpan, colSpan } of cells)
    for (let at = row; at < row + rowSpan; at++) covered.fill(1, at * cols + col, at * cols + col + colSpan);
  if (covered.includes(0)) return undefined;
  return compact({
    rows,
    cols,
    cells,
    colEdges: edgesOf(stored.colEdges, cols),
    rowEdges: edgesOf(stored.rowEdges, rows),
  });
}

function cellOf(stored: Fields, rows: number, cols: number): TableCell | undefined {
  const row = wholeIn(stored.row, 0, rows - 1);
  const col = wholeIn(stored.col, 0, cols - 1);
  if (row === undefined || col === undefined) return undefined;
  const rowSpan = wholeIn(stored.rowSpan, 1, rows - row);
  const colSpan = wholeIn(stored.colSpan, 1, cols - col);
  if (!rowSpan || !colSpan) return undefined;
  return compact({
    row,
    col,
    rowSpan,
    colSpan,
    header: !!flag(stored.header),
    scope: CELL_SCOPES.find(known => known === stored.scope),
    id: idOf(stored.id),
    headers: unlessEmpty(listOf(stored.headers, idOf)),
  });
}

/** The inner limits of so many rows or columns. */
function edgesOf(value: unknown, count: number): readonly number[] | undefined {
  if (!Array.isArray(value) || value.length !== count - 1 || count === 1) return undefined;
  const rises = value.every((edge, at) => typeof edge === 'number' && edge > (at ? value[at - 1] : 0) && edge < 1);
  return rises ? value : undefined;
}
