import { joinColumns, type TableColumn } from '../../tables/joinColumns';
import type { WordSegment } from './wordSegments';

export type GridColumn = TableColumn;

type Line = readonly WordSegment[];

/**
 * The columns in which the segments of a page stand. Lines of a single one tell nothing, and neither does a text across a
 * gutter: one long heading would make one column of two.
 */
export function columnsOf(lines: readonly Line[]): readonly GridColumn[] {
  const gutters = guttersOf(lines);
  const segments = lines.filter(line => line.length > 1).flat();
  const columns: GridColumn[] = [];
  for (const { left, right, size } of segments.filter(segment => !gutters.some(gutter => isAcross(segment, gutter)))) {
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
  return joinColumns(apart, lines);
}

const overlap = (a: GridColumn, b: GridColumn) => Math.min(a.right, b.right) - Math.max(a.left, b.left);

function widen(column: GridColumn, { left, right }: GridColumn) {
  column.left = Math.min(column.left, left);
  column.right = Math.max(column.right, right);
}

interface Gutter extends GridColumn {
  /** How many lines leave it free, and how many write across it. */
  free: number;
  crossed: number;
  isWide: boolean;
}

/** So many gaps in line are no chance, however narrow. */
const MANY = 3;

/** Where lines of several segments have a gap in common that fewer of them write across. */
export function guttersOf(lines: readonly Line[]): GridColumn[] {
  const rows = lines.filter(line => line.length > 1);
  const gutters: Gutter[] = [];
  for (const row of rows) {
    for (const [index, { left: right, size, isDrawn }] of row.entries()) {
      const left = row[index - 1]?.right ?? Infinity;
      if (left >= right) continue;
      const known = gutters.find(gutter => overlap(gutter, { left, right }) > 0);
      const gutter = known ?? { left, right, free: 0, crossed: 0, isWide: false };
      if (!known) gutters.push(gutter);
      gutter.left = Math.max(gutter.left, left);
      gutter.right = Math.min(gutter.right, right);
      gutter.free++;
      gutter.isWide ||= right - left > size || !!isDrawn;
    }
  }
  for (const segment of rows.flat()) for (const gutter of gutters) if (isAcross(segment, gutter)) gutter.crossed++;
  return gutters.filter(({ free, crossed, isWide }) => free > crossed && (isWide || free >= MANY));
}

const isAcross = ({ left, right }: WordSegment, gutter: GridColumn) => left < gutter.left && right > gutter.right;

/** The index of the column in which a segment stands, or else of the nearest. Across several, it begins in the first. */
export function columnFor(columns: readonly GridColumn[], segment: GridColumn): number {
  const [first] = columns;
  if (!first) return 0;
  // A line of a paragraph may end anywhere.
  if (segment.left <= first.left + 1 && segment.right >= first.right) return 0;
  // A drawn column is wider than its texts: a line above the table mostly ends within one.
  const begun = columns.findIndex(
    ({ left, right, isDrawn }) => isDrawn && left <= segment.left + 1 && right > segment.left,
  );
  if (begun >= 0) return begun;
  const covered = columns.findIndex(({ left, right }) => segment.left <= left && segment.right >= right);
  const next = columns[covered + 1];
  if (covered >= 0 && next && segment.right >= next.right) return covered;
  const most = largest(columns.map(column => overlap(column, segment)));
  if (overlap(columns[most] as GridColumn, segment) > 0) return most;
  if (segment.right <= first.left) return 0;
  return largest(columns.map(({ left }) => -Math.abs(left - segment.left)));
}

/** The index of the largest; of equals, the first. */
const largest = (values: readonly number[]) => values.indexOf(Math.max(...values));
