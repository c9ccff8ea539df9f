import { joinColumns } from '../../../tables/joinColumns';
import type { DocxSegment } from '../../pages/exportPage';
import { endOf } from '../../pages/segments';
import type { BodyLine } from '../decorateLines';
import { areNames } from '../sentences';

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

  const texts = rows.map(row => row.segments.map(one => ({ left: one.x, right: endOf(one), text: one.text })));
  const extents = bands.map(({ x1, x2 }) => ({ left: x1, right: x2 }));
  return joinColumns(extents, texts).map(({ left, right }) => ({ x1: left, x2: right }));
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

/**
 * Columns with the room before their texts: right behind a column of amounts the next one begins. A spreadsheet sets its headings
 * on the left there, and its amounts on the right.
 */
export function roomsOf(bands: readonly Band[], segments: readonly DocxSegment[]): Band[] {
  const isEnd = ({ x1, x2 }: Band) => {
    const inBand = segments.filter(one => one.x > x1 - 1 && endOf(one) < x2 + 1);
    return 2 * inBand.filter(one => x2 - endOf(one) < 2).length > inBand.length;
  };
  return bands.map(({ x1, x2 }, column) => {
    const before = bands[column - 1];
    return { x1: before && isEnd(before) ? before.x2 : x1, x2 };
  });
}

/**
 * The column of each text of a line. Where two would share one, they stand in the nearest ones in their order; amounts only
 * where they are written there.
 */
export function placesIn(bands: readonly Band[], segments: readonly DocxSegment[]): number[] {
  const places = segments.map(segment => placeIn(bands, segment).column);
  const areApart = new Set(places).size === places.length;
  if (areApart || segments.length > bands.length) return places;
  const farFrom = (segment: DocxSegment, { x1, x2 }: Band) => Math.max(0, x1 - endOf(segment), segment.x - x2);
  // The best places of the segments so far that end in each column.
  let best: { far: number; places: number[] }[] = [{ far: 0, places: [] }];
  for (const segment of segments) {
    best = bands.flatMap((band, column) => {
      const before = best.filter(({ places }) => (places.at(-1) ?? -1) < column);
      const [nearest] = before.toSorted((a, b) => a.far - b.far);
      return nearest ? { far: nearest.far + farFrom(segment, band), places: [...nearest.places, column] } : [];
    });
  }
  const [nearest] = best.toSorted((a, b) => a.far - b.far);
  return nearest && (!nearest.far || areNames(segments)) ? nearest.places : places;
}
