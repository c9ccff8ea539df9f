import { joinColumns } from '../../../tables/joinColumns';
import type { DocxSegment } from '../../pages/exportPage';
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
