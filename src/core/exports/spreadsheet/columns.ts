import type { WordSegment } from './wordSegments';

export interface GridColumn {
  left: number;
  right: number;
}

type Line = readonly WordSegment[];

/** The columns in which the segments of a page stand. Lines of a single one tell nothing. */
export function columnsOf(lines: readonly Line[]): GridColumn[] {
  const rows = lines.filter(line => line.length > 1);
  const columns: GridColumn[] = [];
  for (const { left, right, size } of withoutSpanning(rows)) {
    const near = Math.max(4, 0.8 * size);
    const column = columns.find(
      column =>
        Math.abs(column.left - left) < near ||
        Math.abs(column.right - right) < near ||
        overlap(column, { left, right }) > 0,
    );
    if (column) widen(column, { left, right });
    else columns.push({ left, right });
  }

  const apart: GridColumn[] = [];
  for (const column of columns.sort((a, b) => a.left - b.left)) {
    const last = apart.at(-1);
    if (last && column.left < last.right) widen(last, column);
    else apart.push(column);
  }
  return apart;
}

const overlap = (a: GridColumn, b: GridColumn) => Math.min(a.right, b.right) - Math.max(a.left, b.left);

function widen(column: GridColumn, { left, right }: GridColumn) {
  column.left = Math.min(column.left, left);
  column.right = Math.max(column.right, right);
}

interface Gutter extends GridColumn {
  /** How many more lines leave it free than write across it. */
  free: number;
}

/** Without texts across a gap that most lines leave free: one long heading would make one column of two. */
function withoutSpanning(rows: readonly Line[]): WordSegment[] {
  const gutters: Gutter[] = [];
  for (const row of rows) {
    for (const [index, { left: right }] of row.entries()) {
      const left = row[index - 1]?.right ?? Infinity;
      if (left >= right) continue;
      const gutter = gutters.find(gutter => overlap(gutter, { left, right }) > 0);
      if (gutter) {
        gutter.left = Math.max(gutter.left, left);
        gutter.right = Math.min(gutter.right, right);
        gutter.free++;
      } else gutters.push({ left, right, free: 1 });
    }
  }
  const segments = rows.flat();
  const isAcross = ({ left, right }: WordSegment, gutter: Gutter) => left < gutter.left && right > gutter.right;
  for (const segment of segments) for (const gutter of gutters) if (isAcross(segment, gutter)) gutter.free--;
  const free = gutters.filter(({ free }) => free > 0);
  return segments.filter(segment => !free.some(gutter => isAcross(segment, gutter)));
}

/** The index of the column in which a segment stands, or else of the nearest. */
export function columnFor(columns: readonly GridColumn[], segment: WordSegment): number {
  const [first] = columns;
  if (!first) return 0;
  const most = largest(columns.map(column => overlap(column, segment)));
  if (overlap(columns[most] as GridColumn, segment) > 0) return most;
  if (segment.right <= first.left) return 0;
  return largest(columns.map(({ left }) => -Math.abs(left - segment.left)));
}

/** The index of the largest; of equals, the first. */
const largest = (values: readonly number[]) => values.indexOf(Math.max(...values));
