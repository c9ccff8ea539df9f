import { groupBy } from '../../../shared/groupBy';
import type { Rect } from '../../geometry/geometry';
import type { Extent } from '../../tables/joinColumns';
import type { DocxPage, PdfWord } from '../pages/exportPage';
import { parseNumber } from '../pages/parseNumber';
import { endOf } from '../pages/segments';
import { linesInOrder } from '../structure/regions';
import { areNames, endsSentence, isName } from '../structure/sentences';
import { type Band, bandsOf, cellPlacer, hasFigures, isIn, placeIn } from '../structure/tables/bands';
import { findTablesInLines, type LineRange, rowPitch } from '../structure/tables/findTablesInLines';
import { tableRanges } from '../structure/tables/textTables';
import { PITCH } from '../structure/tables/upperLines';
import { ALIGNED, areDistinct, bandsIn, withNamedColumns, withOwnHeadings, withWholeNames } from './columnPlaces';
import { joinHeadings } from './joinHeadings';
import { joinRows } from './joinRows';
import { type SheetLine, sheetLines, withoutNarrowGaps } from './sheetLines';
import type { WordSegment } from './wordSegments';

export interface SheetPage extends Pick<DocxPage, 'width' | 'rules'> {
  words: readonly PdfWord[];
  /** What the user calls tables, or a scan has lines around. */
  tables?: readonly Rect[];
}

/** Lines that stand below each other in a sheet: a table, or what is between two. */
export interface PageBlock {
  lines: SheetLine[];
  /** The column for each segment of each line. */
  places: number[][];
  isTable: boolean;
  /** Where its columns are, but for those between drawn lines. */
  bands?: readonly Band[];
  /** The table of a page before whose last rows these are: they stand in its columns. */
  goesOnFrom?: PageBlock;
  /** Lines of text with their narrow gaps: they may be the headings of a table further down, or a row of one further up. */
  apart?: SheetLine[];
}

/** The columns of tables, by the names above them and where these stand: a table that goes on over pages has them on all. */
export type KnownTables = Map<string, readonly Band[]>;

/** What stands in columns of its own, in the order in which a page is read. */
export function pageBlocks({ words, tables = [], ...marks }: SheetPage, known: KnownTables = new Map()): PageBlock[] {
  // A table has no columns of running text, however far its amounts stand from their labels.
  const lines = partsOf(sheetLines(words), tables).flatMap(({ isTable, lines }) =>
    isTable ? lines : linesInOrder(lines, marks),
  );
  const blocks: PageBlock[] = [];
  const add = (from: number, to: number) => {
    for (const part of partsOf(lines.slice(from, to), tables)) {
      if (part.isTable) blocks.push(knownTable(part.lines, marks));
      else blocks.push(...blocksOf(part.lines, marks, known));
    }
  };
  let next = 0;
  for (const { from, to } of drawnRanges(lines)) {
    add(next, from);
    blocks.push(drawnBlock(lines.slice(from, to + 1)));
    next = to + 1;
  }
  add(next, lines.length);
  const joined: PageBlock[] = [];
  for (const block of withGroupNames(blocks)) {
    const last = joined.at(-1);
    const whole = last && withTotals(last, block);
    if (whole) joined[joined.length - 1] = whole;
    else joined.push(block);
  }
  const aligned = withSharedColumns(joined);
  return aligned.map((block, index) =>
    block.isTable
      ? joinHeadings(withOwnHeadings(withNamedColumns(block)))
      : besideTables(block, [aligned[index - 1], aligned[index + 1]]),
  );
}

/**
 * Names, such as those of suppliers, may part a table below its headings. A part without any credit has that column too: its
 * balance would stand there.
 */
function withSharedColumns(blocks: readonly PageBlock[]): PageBlock[] {
  const groups: PageBlock[][] = [];
  for (const block of blocks) {
    const isText = !block.isTable && block.lines.some(({ segments: [text] }) => text && endsSentence(text.text));
    const last = groups.at(-1);
    if (last && !isText && !areNames(block.lines[0]?.segments ?? [])) last.push(block);
    else groups.push([block]);
  }
  return groups.flatMap(group => {
    const whole = group.map(withGaps);
    const rows = whole.filter(isOfRows);
    const [widest] = rows.toSorted((a, b) => widthOf(b) - widthOf(a));
    if (!widest) return group;
    const parts = rows.filter(block => areSameColumns(widest, block));
    const [first] = whole as [PageBlock];
    const below = parts.filter(part => part !== first);
    const headed = whole[1]?.isTable ? undefined : belowHeadings(first, below);
    const placed = headed ?? (parts.length > 1 && widest.isTable ? inSharedColumns(widest, parts) : []);
    return group.map((block, at) => {
      const { lines } = whole[at] as PageBlock;
      return placed.find(part => part.lines === lines) ?? (headed && !at ? first : block);
    });
  });
}

/** As a row: a single one was taken for a text. */
const withGaps = (block: PageBlock): PageBlock =>
  block.apart
    ? { ...block, lines: block.apart, places: block.apart.map(({ segments }) => segments.map((_, index) => index)) }
    : block;

const isOfRows = ({ lines }: PageBlock) =>
  lines.some(({ segments }) => segments.slice(1).some(({ text }) => parseNumber(text))) &&
  !lines.some(({ segments }) => segments.some(({ cell }) => cell));

/**
 * Rows in the columns of the headings above the first name, if each column has one. Amounts end where their column does, and
 * other texts begin there, wherever the heading stands between.
 */
function belowHeadings({ lines: [line, other] }: PageBlock, parts: readonly PageBlock[]): PageBlock[] | undefined {
  if (!line || other || !areNames(line.segments) || !parts.length) return undefined;
  const headings = line.segments;
  const columnOf = (segment: WordSegment) =>
    parseNumber(segment.text)
      ? headings.findLastIndex(({ x }) => x < endOf(segment))
      : headings.findIndex(heading => endOf(heading) > segment.x);
  const placed = parts.map(part => ({ ...part, places: part.lines.map(({ segments }) => segments.map(columnOf)) }));
  if (!placed.every(({ places }) => places.every(row => !row.includes(-1) && areDistinct(row)))) return undefined;
  const extents = bandsIn({
    lines: [line, ...placed.flatMap(({ lines }) => lines)],
    places: [headings.map((_, column) => column), ...placed.flatMap(({ places }) => places)],
    isTable: true,
  });
  const bands = headings.map((_, column) => {
    const { x1, x2 } = extents.get(column) as Band;
    return { x1, x2: Math.min(x2, extents.get(column + 1)?.x1 ?? x2) };
  });
  return placed.map(part => ({ ...part, isTable: true, bands }));
}

/** Most columns of a part begin or end where those of the other one do. */
function areSameColumns(table: PageBlock, part: PageBlock): boolean {
  const [columns, own] = [table, part].map(block => [...bandsIn(block).values()]) as [Band[], Band[]];
  const isSame = (a: Band) => columns.some(b => Math.abs(a.x1 - b.x1) < ALIGNED || Math.abs(a.x2 - b.x2) < ALIGNED);
  return 2 * own.filter(isSame).length > own.length;
}

/** Those that fill fewer columns than there are, if each of their amounts stands in one of these. */
function inSharedColumns({ bands: own = [] }: PageBlock, parts: readonly PageBlock[]): PageBlock[] {
  const all = bandsOf(parts.flatMap(({ lines }) => lines));
  const bands = own.length >= all.length ? own : all;
  const isPlaced = ({ lines, places }: PageBlock) =>
    lines.every(({ segments }, line) => {
      const columns = places[line] ?? [];
      const isOwn = (segment: WordSegment, at: number) =>
        !parseNumber(segment.text) || bands.every((band, column) => isIn(segment, band) === (column === columns[at]));
      return areDistinct(columns) && segments.every(isOwn);
    });
  return parts
    .filter(part => widthOf(part) < bands.length)
    .map(({ lines }) => tableOf(lines, bands))
    .filter(isPlaced);
}

/** Tables with the names above their headings, such as "Budget" above "2025" and "2026": these stand above their columns too. */
function withGroupNames(blocks: readonly PageBlock[]): PageBlock[] {
  const all: PageBlock[] = [];
  for (const block of blocks) {
    const { bands, lines } = block;
    const names: SheetLine[] = [];
    if (block.isTable && bands && hasFigures(lines)) {
      const pitch = rowPitch(lines);
      for (let before = all.at(-1); before; before = all.at(-1)) {
        // A single row of headings was taken for a text.
        const above = before.apart ?? before.lines;
        const [line, next] = [above.at(-1), names[0] ?? lines[0]];
        const heading = above.at(-2) ?? all.at(-2)?.lines.at(-1);
        if (!line || !next || !(areAbove(line, next, bands, pitch) || isEndOf(heading, line, bands))) break;
        names.unshift(line);
        all.pop();
        if (above.length > 1) {
          const rest = { ...before, lines: before.lines.slice(0, -1), places: before.places.slice(0, -1) };
          all.push({ ...rest, ...(before.apart && { apart: above.slice(0, -1) }) });
        }
      }
    }
    // A title stands at the left.
    const titles = names.findIndex(({ segments }) => segments.some(one => !isIn(one, (bands as Band[])[0] as Band)));
    const first = titles < 0 ? names.length : titles;
    if (first) all.push(...looseLines(names.slice(0, first)));
    const own = names.slice(first);
    const whole = [...own, ...lines];
    const places = () => withWholeNames(whole, [...tableOf(own, bands as Band[]).places, ...block.places]);
    all.push(own.length ? { ...block, lines: whole, places: places() } : block);
  }
  return all;
}

/** Such as « Prix unit. ». */
const ABBREVIATED = /^\p{L}+(?: \p{L}+)?\.$/u;

/** As a part of the distance between rows, and of the size of the text below: what is larger is a title. */
const [NEAR, LARGER] = [1.1, 1.15];

/** Whether a line names columns, or groups of them, right above their next names or their first row. */
export function areAbove({ y, size, segments }: SheetLine, next: SheetLine, bands: readonly Band[], pitch: number) {
  const isInColumns = (segment: WordSegment) => {
    const [column, other] = bands.flatMap((band, at) => (isIn(segment, band) ? [at] : []));
    return !(column === 0 && other) && (!endsSentence(segment.text) || ABBREVIATED.test(segment.text));
  };
  return (
    y - next.y < Math.max(PITCH * size, pitch < Infinity ? NEAR * pitch : 0) &&
    size < LARGER * next.size &&
    (areNames(segments) || (segments.length === 1 && [...segments, ...next.segments].every(isName))) &&
    segments.every(isInColumns)
  );
}

/** Whether a line is the end of a long heading: "adhérent" below "Prix". In the first column, it may be the name of a group. */
const isEndOf = (
  headings: SheetLine | undefined,
  { y, size, segments: [end, other] }: SheetLine,
  [first]: readonly Band[],
) =>
  !!headings &&
  !!end &&
  !!first &&
  !other &&
  !isIn(end, first) &&
  isName(end) &&
  areNames(headings.segments) &&
  headings.y - y < PITCH * size &&
  headings.segments.some(one => isIn(one, bandOf(end)) && !one.bold === !end.bold);

/** In lines. Sums of a whole table take no more, with those of each tax rate. */
const MOST_TOTALS = 8;

/** A table with the labels and sums right below it, in a frame of their own or none: each sum stands in its column. */
function withTotals(table: PageBlock, totals: PageBlock): PageBlock | undefined {
  if (!table.isTable || totals.lines.length > MOST_TOTALS) return undefined;
  const bands = [...bandsIn(table)];
  if (table.lines.length <= totals.lines.length || bands.length <= widthOf(totals)) return undefined;
  const places = totals.lines.map(({ segments }) => {
    const sums = segments.slice(1).map(segment => {
      const columns = bands.filter(([, band]) => isIn(segment, band));
      return columns.length === 1 && parseNumber(segment.text) ? (columns[0]?.[0] ?? -1) : -1;
    });
    const [first = 0] = sums;
    const [label] = segments;
    if (!label || parseNumber(label.text) || sums.includes(-1) || !areDistinct(sums)) return [];
    const before = bands.filter(([column]) => column < first);
    const above = before.filter(([, band]) => isIn(label, band)).map(([column]) => column);
    return before.length ? [Math.max(...(above.length ? above : before.map(([column]) => column))), ...sums] : [];
  });
  return places.every(({ length }) => length > 1)
    ? { ...table, lines: [...table.lines, ...totals.lines], places: [...table.places, ...places] }
    : undefined;
}

const widthOf = ({ places }: PageBlock) => new Set(places.flat()).size;

/** A total below a table, or a heading above it, stands in its columns: narrow gaps are those between two of them then. */
function besideTables(block: PageBlock, around: readonly (PageBlock | undefined)[]): PageBlock {
  const { lines, apart = lines } = block;
  if (apart.every(({ segments }) => segments.length < 2)) return block;
  const tables = around.flatMap(table => (table?.isTable ? [bandsIn(table)] : []));
  const placesOf = (segments: readonly WordSegment[], bands: ReadonlyMap<number, Band>) => {
    // Each heading has its column, wherever it stands there.
    if (segments.length === bands.size && areNames(segments)) return [...bands.keys()].sort((a, b) => a - b);
    return segments.map(segment => {
      const columns = [...bands].filter(([, band]) => isIn(segment, band));
      return columns.length === 1 ? (columns[0]?.[0] ?? -1) : -1;
    });
  };
  const isFitting = (places: readonly number[]) => !places.includes(-1) && areDistinct(places);
  const placed = lines.map((line, at) => {
    for (const one of [apart[at] ?? line, line]) {
      const places = tables.map(bands => placesOf(one.segments, bands)).find(isFitting);
      if (places && one.segments.length > 1) return { line: one, places };
    }
    return { line, places: block.places[at] ?? [] };
  });
  return { ...block, lines: placed.map(({ line }) => line), places: placed.map(({ places }) => places) };
}

/** From the first line of a drawn table to its last. Tables beside each other are in one. */
function drawnRanges(lines: readonly SheetLine[]): LineRange[] {
  const ranges: LineRange[] = [];
  for (const { from, to } of tableRanges(lines).sort((a, b) => a.from - b.from)) {
    const last = ranges.at(-1);
    if (last && from <= last.to) last.to = Math.max(last.to, to);
    else ranges.push({ from, to });
  }
  return ranges;
}

/** What the user calls a table, and the lines before and after it. */
function partsOf(lines: readonly SheetLine[], tables: readonly Rect[]) {
  const parts: { table: number; isTable: boolean; lines: SheetLine[] }[] = [];
  for (const line of lines) {
    const table = tables.findIndex(([, bottom, , top]) => line.y >= bottom && line.y <= top);
    const last = parts.at(-1);
    if (last?.table === table) last.lines.push(line);
    else parts.push({ table, isTable: table >= 0, lines: [line] });
  }
  return parts;
}

function knownTable(lines: SheetLine[], marks: Pick<DocxPage, 'rules'>): PageBlock {
  const table = tableWithin(lines, bandsOf(lines));
  if (table.places.every(areDistinct)) return table;
  const found = findTablesInLines(lines, { ...marks, boxes: [], shades: [] }).map(({ bands }) => tableOf(lines, bands));
  return found.find(({ places }) => places.every(areDistinct)) ?? table;
}

const bandOf = (segment: WordSegment): Band => ({ x1: segment.x, x2: endOf(segment) });

/** A heading or a total across several columns doesn't join them, where a row would have two of its texts in one cell then. */
export function tableWithin(lines: SheetLine[], bands: readonly Band[]): PageBlock {
  const table = tableOf(lines, bands);
  if (table.places.every(areDistinct)) return table;
  const isOver = (segment: WordSegment, line: number) => {
    const counts = lines.map(({ segments }) => segments.filter(one => isIn(one, bandOf(segment))).length);
    // Above a second line of headings, the name of a group may stand over a part of its columns.
    const isGroup = line === 0 && (counts[1] ?? 0) > 1 && !lines[1]?.segments.some(({ text }) => /\d/.test(text));
    // Nobody writes two amounts into one cell, again and again.
    const withAmounts = lines.filter(
      ({ segments }) => segments.filter(one => isIn(one, bandOf(segment)) && parseNumber(one.text)).length > 1,
    );
    return (
      isGroup ||
      withAmounts.length > 1 ||
      counts.filter(count => count > 1).length > counts.filter(count => count === 1).length
    );
  };
  const apart = lines.map((line, at) => ({ ...line, segments: line.segments.filter(one => !isOver(one, at)) }));
  const parted = tableOf(lines, bandsOf(apart));
  return parted.places.every(areDistinct) ? parted : table;
}

export function tableOf(lines: SheetLine[], bands: readonly Band[]): PageBlock {
  const placeCells = hasFigures(lines)
    ? cellPlacer(bands, lines)
    : (segments: readonly WordSegment[]) => segments.map(segment => placeIn(bands, segment));
  const places = lines.map(({ segments }) => placeCells(segments).map(({ column }) => column));
  return { lines, places: hasFigures(lines) ? withWholeNames(lines, places) : places, isTable: true, bands };
}

function blocksOf(lines: SheetLine[], marks: Pick<DocxPage, 'rules'>, known: KnownTables): PageBlock[] {
  const blocks: PageBlock[] = [];
  const headings = lines.flatMap((line, at) => (lines[at - 1]?.segments.length === 1 && isHeading(line) ? [at] : []));
  for (const [index, start] of [0, ...headings].entries()) {
    const part = lines.slice(start, headings[index]);
    let next = 0;
    for (const { from, to, bands: own, edges } of findTablesInLines(part, { ...marks, boxes: [], shades: [] })) {
      const bands = knownBands(part.slice(from, to + 1), own, known);
      const start = from - nearAbove(part.slice(next, from + 1), bands, edges);
      const table = joinRows(tableWithin(part.slice(start, to + 1), bands), edges);
      const first = table.lines.findIndex(({ segments }) => segments.length > 1);
      blocks.push(...looseLines(part.slice(next, start + first)));
      blocks.push({ ...table, lines: table.lines.slice(first), places: table.places.slice(first) });
      next = to + 1;
    }
    blocks.push(...looseLines(part.slice(next)));
  }
  return blocks;
}

function knownBands(lines: SheetLine[], bands: readonly Band[], known: KnownTables): readonly Band[] {
  const end = lines.findIndex(({ segments }) => !segments.every(isName));
  if (end < 1) return bands;
  const names = lines
    .slice(0, end)
    .flatMap(({ segments }) => segments.map(({ text, x }) => `${text} ${Math.round(x)}`))
    .join('\n');
  const before = known.get(names);
  if (!before) known.set(names, bands);
  if (!before || before.length === bands.length) return bands;
  const countShared = (bands: readonly Band[]) =>
    tableOf(lines, bands).places.filter(line => !areDistinct(line)).length;
  return countShared(before) > countShared(bands) ? bands : before;
}

/** How many lines above the first row of a table may begin a long text of it: where lines are drawn, between the same two. */
function nearAbove(lines: readonly SheetLine[], bands: readonly Band[], edges: readonly number[]): number {
  const first = lines.at(-1)?.y ?? 0;
  const top = edges.findLast(edge => edge > first) ?? (edges.length ? -Infinity : Infinity);
  const isNear = ({ y, size, segments: [segment, other] }: SheetLine, at: number) =>
    !!segment &&
    !other &&
    y < top &&
    !endsSentence(segment.text) &&
    y - (lines[at + 1]?.y ?? 0) < PITCH * size &&
    bands.filter(band => isIn(segment, band)).length === 1;
  return lines.length - 2 - lines.slice(0, -1).findLastIndex((line, at) => !isNear(line, at));
}

/** Of a table: after a line of text, it begins another one. */
export const isHeading = ({ segments }: SheetLine) =>
  segments.length > 1 && segments.every(({ bold, text }) => bold && (!parseNumber(text) || YEAR.test(text)));
const YEAR = /^\d{4}$/;

/** Texts beside each other in a few lines make a table too. */
function looseLines(lines: SheetLine[]): PageBlock[] {
  const blocks: PageBlock[] = [];
  for (const line of lines) {
    const last = blocks.at(-1);
    const isTable = line.segments.length > 1;
    if (last?.isTable === isTable) last.lines.push(line);
    else blocks.push({ lines: [line], places: [], isTable });
  }
  return blocks.map(({ lines, isTable }) => {
    const bands = isTable ? bandsOf(lines) : [];
    const table = tableWithin(lines, bands);
    const isApart = isTable && lines.length > 1 && table.places.every(areDistinct);
    if (isApart) return table;
    const texts = lines.map(withoutNarrowGaps);
    const places = texts.map(({ segments }) => segments.map((_, index) => index));
    return { lines: texts, places, isTable: false, apart: lines };
  });
}

/** Drawn tables from the left, with the texts beside them in columns of their own. */
function drawnBlock(lines: SheetLine[]): PageBlock {
  const segments = lines.flatMap(line => line.segments);
  const outside = lines.map(line => ({ ...line, segments: line.segments.filter(({ cell }) => !cell) }));
  const beside = bandsBeside(outside);
  const tables = [
    ...groupBy(
      segments.filter(({ cell }) => cell),
      ({ cell }) => cell?.table,
    ),
  ].map(([table, inTable]) => ({
    table,
    left: Math.min(...inTable.map(({ x }) => x)),
    columns: inTable[0]?.cell?.columns ?? 1,
  }));
  const starts = new Map<unknown, number>();
  let columns = 0;
  const parts = [...tables, ...beside.map(band => ({ table: band, left: band.left, columns: 1 }))];
  for (const part of parts.sort((a, b) => a.left - b.left)) {
    starts.set(part.table, columns);
    columns += part.columns;
  }
  const placeOf = (segment: WordSegment) => {
    const { cell } = segment;
    if (cell) return (starts.get(cell.table) ?? 0) + cell.column;
    return starts.get(beside.find(({ left, right }) => segment.x < right && endOf(segment) > left)) ?? 0;
  };
  return withWholeRows({ lines, places: lines.map(line => line.segments.map(placeOf)), isTable: true });
}

/** Where no lines are drawn between the rows of a table, those of several lines become one as in tables without any lines. */
function withWholeRows(table: PageBlock): PageBlock {
  const extents = bandsIn(table);
  const bands = Array.from({ length: Math.max(...extents.keys()) + 1 }, (_, column) => extents.get(column) ?? EMPTY);
  const parts: { row: string | undefined; lines: SheetLine[]; places: number[][] }[] = [];
  for (const [at, line] of table.lines.entries()) {
    const rows = new Set(line.segments.map(({ cell }) => cell && `${cell.table} ${cell.row}`));
    const row = rows.size === 1 ? [...rows][0] : undefined;
    const last = parts.at(-1);
    const part = last && row && last.row === row ? last : { row, lines: [], places: [] };
    if (part !== last) parts.push(part);
    part.lines.push(line);
    part.places.push(table.places[at] ?? []);
  }
  const whole = parts.map(part => (part.lines.length > 2 ? joinRows({ ...table, ...part, bands }, []) : part));
  return { ...table, lines: whole.flatMap(({ lines }) => lines), places: whole.flatMap(({ places }) => places) };
}
const EMPTY: Band = { x1: 0, x2: 0 };

/** Where texts stand that have no cell. */
function bandsBeside(lines: readonly SheetLine[]): Extent[] {
  const bands: Extent[] = [];
  for (const segment of lines.flatMap(({ segments }) => segments).sort((a, b) => a.x - b.x)) {
    const [left, right] = [segment.x, endOf(segment)];
    const last = bands.at(-1);
    if (last && left < last.right) last.right = Math.max(last.right, right);
    else bands.push({ left, right });
  }
  return bands;
}
