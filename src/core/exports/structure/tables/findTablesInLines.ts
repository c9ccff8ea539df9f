import type { BoxRect, DocxPage, DocxSegment, RuleLine, ShadeRect } from '../../pages/exportPage';
import { parseNumber } from '../../pages/parseNumber';
import { endOf } from '../../pages/segments';
import { type BodyLine, extentOf } from '../decorateLines';
import { firstWordWidth } from '../runs';
import { areNames, beginsSmall, beginsWithFigure, isFigure } from '../sentences';
import { type Band, bandsOf, cellPitch, isIn, placeIn, placesIn, TIGHT } from './bands';

/** From the first line to the last one. */
export interface LineRange {
  from: number;
  to: number;
}

export interface FoundTable extends LineRange {
  bands: Band[];
  /** The heights of the lines drawn between its rows. */
  edges: number[];
}

export type TableMarks = Pick<DocxPage, 'rules' | 'boxes' | 'shades' | 'drawnTables' | 'grids'>;

/**
 * Lines whose cells stand in columns, with those into which a long cell runs on. `above` are the lines of a table that ends the page
 * before: it may go on here, if only with a single row.
 */
export function findTablesInLines(
  lines: readonly BodyLine[],
  marks: TableMarks,
  above: readonly BodyLine[] = [],
): FoundTable[] {
  const tables: FoundTable[] = [];
  for (let from = 0; from < lines.length; from++) {
    const line = lines[from] as BodyLine;
    const own = line.segments.length > 1 && !hasHole(line) ? tableAt(lines, from, marks) : undefined;
    const next = !from && goesOn(above, lines) ? tableAt(lines, from, marks, above) : undefined;
    const table = own && next && own.bands.length > next.bands.length ? own : (next ?? own);
    if (!table) continue;
    tables.push(table);
    from = table.to;
  }
  return tables;
}

/** Whether lines begin with a row of the table above: it has figures where that has some, and all of it stands in its columns. */
function goesOn(above: readonly BodyLine[], lines: readonly BodyLine[]): boolean {
  const bands = bandsOf(above);
  const at = lines.findIndex(({ segments }, index) => segments.length > 1 || isBeside(lines[index - 1], lines[index]));
  const row = lines.slice(0, at + 1);
  const columnsOf = ({ segments }: BodyLine) => segments.map(segment => placeIn(bands, segment));
  const figures = new Set(
    above.flatMap(line => columnsOf(line).flatMap(({ column }, i) => (isFigureAt(line, i) ? column : []))),
  );
  return (
    bands.length > 1 &&
    at >= 0 &&
    // The end of a row that began on the page before.
    (!at || !beginsSmall(lines[0]?.segments[0]?.text ?? '')) &&
    row.every(({ y, size }, index) => !index || (row[index - 1] as BodyLine).y - y < NEXT_LINE * size) &&
    row.every(line => fitsBands(line, bands)) &&
    row.some(line => columnsOf(line).some(({ column }, i) => column > 0 && figures.has(column) && isFigureAt(line, i)))
  );
}

/** From one line of a text to the next, in text sizes. */
const NEXT_LINE = 1.6;

const isFigureAt = ({ segments }: BodyLine, at: number) => beginsWithFigure(segments[at]?.text ?? '');

/** What stood between brackets was taken out, such as the address of a mail's sender: this is one text, and has no cells. */
const hasHole = ({ segments }: BodyLine) =>
  segments.some(({ text }, at) => /^[>)\]]/.test(text) && /[<([]$/.test(segments[at - 1]?.text ?? ''));

/** Between two rows, in text sizes. */
const MOST_ROOM = 3.4;
/** The lines of a long cell, between two that have several cells. Drawn lines hold any number together, as a column before them does. */
const MOST_RUN_ON = 6;
const MOST_RUN_ON_RULED = 30;

function tableAt(
  lines: readonly BodyLine[],
  from: number,
  marks: TableMarks,
  above: readonly BodyLine[] = [],
): FoundTable | undefined {
  const first = lines[from] as BodyLine;
  if (first.party) return partiesAt(lines, from);
  const mostRunOn = marks.rules.length > 2 ? MOST_RUN_ON_RULED : MOST_RUN_ON;
  let to = from;
  /** How many rows have their amount between two lines. */
  let between = 0;
  let bands = bandsOf([...above, first]);
  for (let index = from + 1; index < lines.length; index++) {
    const [before, line] = [lines[index - 1] as BodyLine, lines[index] as BodyLine];
    const down = before.y - line.y - (before.reach ?? 0) - (line.reach ?? 0);
    if (down <= 0 || down > MOST_ROOM * Math.max(line.size, before.size) || line.party || hasHole(line)) break;
    if (line.segments.length > 1) {
      const grown = bandsOf([...above, ...lines.slice(from, index + 1)]);
      const isApart = down > 1.6 * (lines[from] as BodyLine).size && down > 1.4 * rowDistance(lines, from, index);
      if (grown.length < 2 || (grown.length < bands.length && isApart && !fitsBands(line, bands))) break;
      // A cell that lies across two columns doesn't join them.
      if (grown.length >= bands.length) bands = grown;
      to = index;
    } else if (!fitsOneBand(line, bands) || index - to > (isFirstIn(line, bands) ? mostRunOn : MOST_RUN_ON_RULED)) {
      break;
    } else if (isBeside(before, line)) {
      to = index;
      between++;
    }
  }
  const rows = [...above, ...lines.slice(from, to + 1)].filter(({ segments }) => segments.length > 1);
  if (bands.length < 2 || rows.length + between < (bands.length > 2 ? 2 : 3)) return undefined;
  bands = withoutAbove(rows, bands);
  const end = otherTable(lines.slice(from, to + 1), bands);
  if (end) {
    to = from + end - 1;
    bands = bandsOf(lines.slice(from, to + 1));
  }

  const edges = edgesOf(lines.slice(from, to + 1), marks);
  const pitch = Math.min(rowPitch(above), rowPitch(lines.slice(from, to + 1)));
  const spacing = cellPitch(lines.slice(from, to + 1), 1.35);
  // The end of the last row.
  const isRunOn = (line: BodyLine | undefined, before: BodyLine) =>
    line?.segments.length === 1 &&
    fitsOneBand(line, bands) &&
    (edges.length > 1
      ? edges.some(edge => edge < line.y) && !edges.some(edge => edge > line.y && edge < before.y)
      : isWithinRow(before, line, pitch) ||
        (before.y - line.y < spacing * line.size &&
          (beginsSmall(line.segments[0]?.text ?? '') || fillsCell(before, line, bands))));
  while (isRunOn(lines[to + 1], lines[to] as BodyLine)) to++;
  return { from, to, bands, edges };
}

/** Whether a cell had no room for the first word of the next line. */
function fillsCell(before: BodyLine, { segments: [next] }: BodyLine, bands: readonly Band[]) {
  const band = next && bands[placeIn(bands, next).column];
  const above = band && before.segments.find(segment => isIn(segment, band));
  return !!above && !isFigure(next.text) && endOf(above) + firstWordWidth(next) > band.x2;
}

/** In text sizes: lines of one text have more between them. */
const BESIDE = 0.8;

/** An amount in the middle of its row stands between two lines of the text beside it, and makes a row as one at their height. */
const isBeside = (before: BodyLine | undefined, line: BodyLine | undefined) =>
  before?.segments.length === 1 && !!line && before.y - line.y < BESIDE * Math.min(before.size, line.size);

/** As a part of the distance between rows: names of columns that stand so far below a row begin another table. */
const APART = 1.25;

/**
 * Where another table with columns of its own follows right below. As one, they would have two texts of a row in one cell, or
 * amounts beside their headings.
 */
function otherTable(lines: readonly BodyLine[], bands: readonly Band[]): number | undefined {
  const pitch = rowPitch(lines);
  const savedBy = (part: readonly BodyLine[], count: typeof countMisplaced = countMisplaced) =>
    count(part, bands) - count(part, bandsOf(part));
  const sums = firstSum(lines, bands);
  const rows = lines.slice(0, sums);
  let [most, found] = [0, undefined as number | undefined];
  const savedBySums = savedBy(rows) + savedBy(lines.slice(sums), countCrammed);
  if (sums > 2 && sums < lines.length - 1 && savedBySums > 0) [most, found] = [savedBySums, sums];
  for (const [at, { y, segments }] of rows.entries()) {
    const [before, next] = [rows[at - 1], rows[at + 1]];
    if (at < 2 || !before || !areNames(segments)) continue;
    const parts = [rows.slice(0, at), rows.slice(at)] as const;
    const areHeadings =
      [before, next].every(line => line?.segments.slice(1).some(isAmount)) &&
      (countCrammed(parts[1], bands, isAmount) > 0 ||
        (segments.length > 2 && !countMisplaced(parts[1], bandsOf(parts[1]))));
    if (before.y - y < APART * pitch && !areHeadings) continue;
    const saved = parts.reduce((sum, part) => sum + savedBy(part, areHeadings ? countMisplaced : countCrammed), 0);
    if (saved >= most && saved > 0) [most, found] = [saved, at];
  }
  return found;
}

/** Below a table, its sums and their names stand at its right. */
function firstSum(lines: readonly BodyLine[], [first]: readonly Band[]) {
  const isSum = ({ segments: [name, sum, other] }: BodyLine) =>
    !!first && !!name && !!sum && !other && name.x > first.x2 && !isAmount(name) && isAmount(sum);
  return 1 + lines.findLastIndex(line => !isSum(line));
}

const isAmount = ({ text }: DocxSegment) => !!parseNumber(text);

/** Rows with two such texts in one column. */
const countCrammed = (
  lines: readonly BodyLine[],
  bands: readonly Band[],
  isSuch: (segment: DocxSegment) => boolean = () => true,
) =>
  lines.filter(({ segments }) => {
    const columns = segments.filter(isSuch).map(one => placeIn(bands, one).column);
    return new Set(columns).size < columns.length;
  }).length;

/** The same with headings that stand above nothing, and columns that have none. */
function countMisplaced(lines: readonly BodyLine[], bands: readonly Band[]) {
  const [first, ...others] = lines.map(({ segments }) => placesIn(bands, segments).map(({ column }) => column));
  const crammed = countCrammed(lines, bands);
  if (!first || !areNames(lines[0]?.segments ?? [])) return crammed;
  const [headings, below] = [new Set(first), new Set(others.flat())];
  const isAlone = (column: number) => !headings.has(column) || !below.has(column);
  return crammed + [...new Set([...headings, ...below])].filter(isAlone).length;
}

/** What stands above a table, such as the date of a stamp, may lie across its columns too, and doesn't join them either. */
function withoutAbove(rows: readonly BodyLine[], bands: Band[]): Band[] {
  const areMore = (rows: readonly BodyLine[]) =>
    2 * rows.filter(({ segments }) => segments.length > bands.length).length > rows.length;
  const last = areMore(rows) ? Math.ceil(rows.length / 2) : 1;
  const from = Array.from({ length: last - 1 }, (_, at) => at + 1);
  // Sums with their names tell nothing, and two headings may nearly touch.
  const isRow = ({ segments }: BodyLine) => segments.length > 2;
  if (areMore(rows.filter(isRow))) from.push(rows.findIndex(isRow) + 1);
  let most = bands;
  for (const first of from) {
    const own = bandsOf(rows.slice(first));
    if (own.length > most.length) most = own;
  }
  return most;
}

/** The smallest distance between two rows that follow each other. */
export const rowPitch = (lines: readonly BodyLine[]) =>
  Math.min(
    ...lines.flatMap((line, index) => {
      const before = lines[index - 1];
      return before && before.segments.length > 1 && line.segments.length > 1 ? before.y - line.y : [];
    }),
  );

/** Of the text size above: a reference below what it belongs to may be smaller, but is no note. */
const SMALLER = 0.8;

export const isWithinRow = (before: BodyLine, line: BodyLine, pitch: number) =>
  pitch < Infinity &&
  line.size <= before.size &&
  line.size >= SMALLER * before.size &&
  before.y - line.y < TIGHT * pitch;

/** From one of the lines before to the next. */
function rowDistance(lines: readonly BodyLine[], from: number, index: number) {
  const [first, last] = [lines[from] as BodyLine, lines[index - 1] as BodyLine];
  return index - 1 > from ? (first.y - last.y) / (index - 1 - from) : Infinity;
}

/** The parties of a contract: their names begin at one place, however long the words before them are. */
function partiesAt(lines: readonly BodyLine[], from: number): FoundTable | undefined {
  const end = lines.findIndex(({ party }, index) => index > from && !party);
  const parties = lines.slice(from, end < 0 ? undefined : end);
  if (parties.length < 2) return undefined;
  const [roles, names] = [0, 1].map(at => parties.flatMap(({ segments }) => segments[at] ?? []));
  const x = Math.max(...(names ?? []).map(name => name.x));
  for (const name of names ?? []) name.x = x;
  const bands = [roles, names].map((column = []) => ({
    x1: Math.min(...column.map(segment => segment.x)),
    x2: Math.max(...column.map(segment => segment.x + segment.width)),
  }));
  return { from, to: from + parties.length - 1, bands, edges: [] };
}

const isFirstIn = ({ segments: [segment] }: BodyLine, bands: readonly Band[]) =>
  !!segment && placeIn(bands, segment).column === 0;

/** Each of its texts stands in a column of its own. */
function fitsBands({ segments }: BodyLine, bands: readonly Band[]) {
  const places = segments.map(segment => placeIn(bands, segment));
  return places.every(({ span }) => span === 1) && new Set(places.map(({ column }) => column)).size === places.length;
}

function fitsOneBand(line: BodyLine, bands: readonly Band[]) {
  const [segment] = line.segments;
  if (!segment) return false;
  const { column, span } = placeIn(bands, segment);
  const next = bands[column + 1];
  const band = bands[column] as Band;
  return span === 1 && segment.x > band.x1 - 2 * line.size && (!next || segment.x + segment.width < next.x1);
}

interface LevelMarks {
  rules: readonly Pick<RuleLine, 'y' | 'x1' | 'x2'>[];
  boxes: readonly Pick<BoxRect, 'rect'>[];
  shades: readonly Pick<ShadeRect, 'rect'>[];
}

/** Where lines, frames or fills part rows: from the top down, through at least half of the table. */
export function edgesOf(lines: readonly BodyLine[], { rules, boxes, shades }: LevelMarks): number[] {
  const extents = lines.map(extentOf);
  const [left, right] = [Math.min(...extents.map(([x]) => x)), Math.max(...extents.map(([, x]) => x))];
  const [top, bottom] = [lines[0] as BodyLine, lines.at(-1) as BodyLine];
  const [highest, lowest] = [top.y + 2.5 * top.size, bottom.y - 6 * bottom.size];
  const parts: Pick<RuleLine, 'y' | 'x1' | 'x2'>[] = [
    ...rules,
    ...[...boxes, ...shades].flatMap(({ rect: [x1, y1, x2, y2] }) => [
      { y: y1, x1, x2 },
      { y: y2, x1, x2 },
    ]),
  ].filter(({ y, x1, x2 }) => y < highest && y > lowest && x1 < right && x2 > left);

  const edges: { y: number; spans: [number, number][] }[] = [];
  for (const { y, x1, x2 } of parts.toSorted((a, b) => b.y - a.y)) {
    const last = edges.at(-1);
    if (last && last.y - y < 2.5) last.spans.push([x1, x2]);
    else edges.push({ y, spans: [[x1, x2]] });
  }
  return edges.filter(({ spans }) => lengthOf(spans) > (right - left) / 2).map(({ y }) => y);
}

/** What they cover together. */
function lengthOf(spans: readonly [number, number][]) {
  let [length, reached] = [0, -Infinity];
  for (const [from, to] of spans.toSorted(([a], [b]) => a - b)) {
    length += Math.max(0, to - Math.max(from, reached));
    reached = Math.max(reached, to);
  }
  return length;
}
