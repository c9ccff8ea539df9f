import { clamp } from '../../../../shared/clamp';
import { joinColumns } from '../../../tables/joinColumns';
import type { DocxSegment } from '../../pages/exportPage';
import { parseNumber } from '../../pages/parseNumber';
import { endOf } from '../../pages/segments';
import type { BodyLine } from '../decorateLines';

/** Where a column of a table has its text. */
export interface Band {
  x1: number;
  x2: number;
}

/** The columns in which the cells of these lines stand. A few cells may lie across several of them. */
export function bandsOf(lines: readonly BodyLine[]): Band[] {
  const rows = lines.filter(({ segments }) => segments.length > 1);
  const segments = rows.flatMap(line => line.segments);
  const edges = segments
    .flatMap(segment => [
      { x: segment.x, step: 1 },
      { x: endOf(segment), step: -1 },
    ])
    .toSorted((a, b) => a.x - b.x || b.step - a.step);
  const across = Math.floor(rows.length / 10);
  const bands: Band[] = [];
  let count = 0;
  for (const { x, step } of edges) {
    const before = count;
    count += step;
    if (before <= across && count > across) bands.push({ x1: x, x2: x });
    else if (before > across && count <= across) (bands.at(-1) as Band).x2 = x;
  }

  const texts = withCentred(rows).map(row => row.map(one => ({ left: one.x, right: endOf(one), text: one.text })));
  const extents = bands.map(({ x1, x2 }) => ({ left: x1, right: x2 }));
  return joinColumns(extents, texts).map(({ left, right }) => ({ x1: left, x2: right }));
}

/** In text sizes, from one line to the next: if they stand nearer, they are lines of cells that have rows of their own. */
export const LEAST_ROOM = 0.75;

/** As double spacing has it, in text sizes. */
const MOST_SPACING = 2.6;

/** As a part of the way to the next row: the lines of a cell are nearer to each other. */
export const TIGHT = 0.9;

/** How far the next line of a cell may be, in text sizes: no more than `usual`, unless the lines between the rows have wide spacing. */
export function cellPitch(lines: readonly BodyLine[], usual: number): number {
  const least = (isSuch: (line: BodyLine) => boolean) =>
    Math.min(
      ...lines.slice(1).flatMap((line, at) => {
        const above = lines[at] as BodyLine;
        const step = (above.y - line.y) / Math.min(above.size, line.size);
        return step > LEAST_ROOM && isSuch(line) ? step : [];
      }),
    );
  const within = least(({ segments }) => segments.length === 1);
  const isKnown = within < TIGHT * least(({ segments }) => segments.length > 1);
  return isKnown ? clamp(1.05 * within, usual, MOST_SPACING) : usual;
}

/** The texts of each row. Between the two lines of one heading, others stand in the middle. */
function withCentred(lines: readonly BodyLine[]): (readonly DocxSegment[])[] {
  const rows: DocxSegment[][] = [];
  for (const [at, { y, size, segments }] of lines.entries()) {
    const above = lines[at - 1];
    const room = above ? above.y - y : Infinity;
    if (above && room >= 0 && room < LEAST_ROOM * Math.min(above.size, size)) rows.at(-1)?.push(...segments);
    else rows.push([...segments]);
  }
  return rows;
}

export const isIn = (segment: DocxSegment, { x1, x2 }: Band) => segment.x < x2 && endOf(segment) > x1;

/** The first band where it stands, and how many it covers. */
export function placeIn(bands: readonly Band[], segment: DocxSegment): { column: number; span: number } {
  const covered = bands.flatMap((band, index) =>
    Math.min(band.x2, endOf(segment)) - Math.max(band.x1, segment.x) > Math.min(2, (band.x2 - band.x1) / 2)
      ? [index]
      : [],
  );
  const [column] = covered;
  if (column !== undefined) return { column, span: (covered.at(-1) ?? column) - column + 1 };
  const middle = segment.x + segment.width / 2;
  const distances = bands.map(({ x1, x2 }) => Math.abs(middle - (x1 + x2) / 2));
  return { column: Math.max(0, distances.indexOf(Math.min(...distances))), span: 1 };
}

export interface Place<Segment> {
  segment: Segment;
  column: number;
  span: number;
}

/**
 * The same for the cells of a line: where two begin in one band, the second stands in those that it covers further on. `texts` are
 * the bands without the room before them.
 */
export function placesIn<Segment extends DocxSegment>(
  bands: readonly Band[],
  segments: readonly Segment[],
  texts = bands,
): Place<Segment>[] {
  let next = 0;
  const places = segments.map(segment => {
    const { column, span } = placeIn(bands, segment);
    const moved = column < next && column + span > next ? next - column : 0;
    next = column + moved + 1;
    return { segment, column: column + moved, span: span - moved };
  });
  const isBeside = ({ segment, column }: Place<Segment>) => roomBetween(segment, texts[column] as Band) > 0;
  const areMoved = places.some(
    (place, at) => place.column === places[at - 1]?.column && places.slice(at - 1, at + 1).some(isBeside),
  );
  return areMoved && segments.length <= bands.length ? placesInOrder(texts, segments) : places;
}

const roomBetween = (segment: DocxSegment, { x1, x2 }: Band) => Math.max(0, x1 - endOf(segment), segment.x - x2);

/** From the middle of a text to a column. */
function roomTo({ x, width }: DocxSegment, { x1, x2 }: Band) {
  const middle = x + width / 2;
  return Math.max(0, x1 - middle, middle - x2);
}

/** Names on the left of their columns may stand beside all amounts below them: each has the nearest column, but for those of others. */
function placesInOrder<Segment extends DocxSegment>(
  bands: readonly Band[],
  segments: readonly Segment[],
): Place<Segment>[] {
  interface Way {
    room: number;
    columns: readonly number[];
  }
  /** The best for the segments so far that has none in this column or behind it. */
  let before: Way[] = [...bands, undefined].map(() => ({ room: 0, columns: [] }));
  for (const segment of segments) {
    let best: Way = { room: Infinity, columns: [] };
    before = [
      best,
      ...bands.map((band, column) => {
        const way = before[column] as Way;
        const room = way.room + roomTo(segment, band);
        if (room < best.room) best = { room, columns: [...way.columns, column] };
        return best;
      }),
    ];
  }
  const { columns = [] } = before.at(-1) ?? {};
  return segments.map((segment, at) => ({ segment, column: columns[at] ?? 0, span: 1 }));
}

/** A form has few: its lines are no rows with names above them. */
export const hasFigures = (lines: readonly Pick<BodyLine, 'segments'>[]) =>
  2 * lines.filter(({ segments }) => segments.slice(1).some(({ text }) => parseNumber(text))).length >= lines.length;

/** Tells where the cells of each line of a table stand. Those of a heading may lie beside all amounts below them. */
export function cellPlacer(bands: readonly Band[], lines: readonly Pick<BodyLine, 'segments'>[]) {
  const rooms = hasFigures(lines)
    ? roomsOf(
        bands,
        lines.flatMap(({ segments }) => segments),
      )
    : bands;
  return <Segment extends DocxSegment>(segments: readonly Segment[]): Place<Segment>[] =>
    placesIn(rooms, segments, bands).map(({ segment, column }) => {
      // The room before a column belongs to it, but a text that reaches into it covers no column more.
      const covered = placeIn(bands, segment);
      return { segment, column, span: Math.max(1, covered.column + covered.span - column) };
    });
}

/**
 * Columns with the room before their texts: right behind a column of amounts the next one begins. A spreadsheet sets its headings
 * on the left there, and its amounts on the right.
 */
function roomsOf(bands: readonly Band[], segments: readonly DocxSegment[]): Band[] {
  const isEnd = ({ x1, x2 }: Band) => {
    const inBand = segments.filter(one => one.x > x1 - 1 && endOf(one) < x2 + 1);
    return 2 * inBand.filter(one => x2 - endOf(one) < 2).length > inBand.length;
  };
  return bands.map(({ x1, x2 }, column) => {
    const before = bands[column - 1];
    return { x1: before && isEnd(before) ? before.x2 : x1, x2 };
  });
}
