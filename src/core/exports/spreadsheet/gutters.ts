import type { Extent } from '../../tables/joinColumns';
import { endOf } from '../pages/segments';
import type { WordSegment } from './wordSegments';

export type Gutter = Extent;

interface Counted extends Gutter {
  /** How many lines leave it free, and how many write across it. */
  free: number;
  crossed: number;
  isWide: boolean;
}

/** So many gaps in line are no chance, however narrow. */
const MANY = 3;

/** Where lines of several segments have a gap in common that fewer of them write across. */
export function guttersOf(lines: readonly (readonly WordSegment[])[]): Gutter[] {
  const rows = lines.filter(line => line.length > 1);
  const gutters: Counted[] = [];
  for (const row of rows) {
    for (const [index, { x: right, size }] of row.entries()) {
      const before = row[index - 1];
      const left = before ? endOf(before) : Infinity;
      if (left >= right) continue;
      const known = gutters.find(gutter => gutter.left < right && gutter.right > left);
      const gutter = known ?? { left, right, free: 0, crossed: 0, isWide: false };
      if (!known) gutters.push(gutter);
      gutter.left = Math.max(gutter.left, left);
      gutter.right = Math.min(gutter.right, right);
      gutter.free++;
      gutter.isWide ||= right - left > size;
    }
  }
  for (const segment of rows.flat())
    for (const gutter of gutters) if (segment.x < gutter.left && endOf(segment) > gutter.right) gutter.crossed++;
  const found = gutters.filter(({ free, crossed, isWide }) => free > crossed && (isWide || free >= MANY));
  const gapsOf = (row: readonly WordSegment[], some: readonly Gutter[]) =>
    row.filter((next, at) => {
      const before = row[at - 1];
      return before && some.some(({ left, right }) => left < next.x && right > endOf(before));
    }).length;
  // In a text of a few lines, some of its many gaps stand below each other by chance.
  const isRow = (row: readonly WordSegment[]) => 2 * gapsOf(row, found) >= row.length - 1;
  return found.filter(gutter => gutter.isWide || rows.some(row => gapsOf(row, [gutter]) && isRow(row)));
}
