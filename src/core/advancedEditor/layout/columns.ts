// What stands on a page from top to bottom, and what stands side by side.
import type { Extents } from './pushes';

/** Something on a page: a paragraph, a picture, a table. */
export interface Standing extends Extents {
  /** A text of several long lines, as columns have it. */
  isText?: boolean;
}

/** What shares less of its width stands in another column, in points. */
const LEAST_SHARED = 2;
/** Fonts can claim more height than their lines have: so much of the lower one may seem to stand beside the upper one. */
const MOST_SHARED = 0.4;
/** Between two columns of text, in points. */
const LEAST_GUTTER = 5;
/** Cells of one row begin at the same height, in points. */
export const SAME_HEIGHT = 3;

export const heightOf = ({ perp: [low, high] }: Extents) => high - low;

export const fromTop = <Item extends Extents>(items: readonly Item[]) =>
  [...items].sort((a, b) => b.perp[1] - a.perp[1] || a.along[0] - b.along[0]);

export const sharesColumn = (a: Extents, b: Extents) =>
  Math.min(a.along[1], b.along[1]) - Math.max(a.along[0], b.along[0]) > LEAST_SHARED;

/** The second one doesn't begin below the first. */
export const isBeside = (above: Extents, below: Extents) =>
  above.perp[0] < below.perp[1] - MOST_SHARED * Math.min(heightOf(above), heightOf(below));

/** Each band begins below the one before it. */
export function bandsOf<Item extends Standing>(items: readonly Item[]): Item[][] {
  const bands: Item[][] = [];
  for (const item of fromTop(items)) {
    const band = bands.at(-1);
    if (band?.some(other => isBeside(other, item))) band.push(item);
    else bands.push([item]);
  }
  return bands;
}

/** Each column begins to the right of the one before it. */
export function columnsOf<Item extends Extents>(items: readonly Item[]): Item[][] {
  const columns: Item[][] = [];
  let end = -Infinity;
  for (const item of [...items].sort((a, b) => a.along[0] - b.along[0])) {
    const [from, to] = item.along;
    const column = columns.at(-1);
    if (column && end - from > Math.min(LEAST_SHARED, (to - from) / 2)) column.push(item);
    else columns.push([item]);
    end = columns.at(-1) === column ? Math.max(end, to) : to;
  }
  return columns;
}

type Gutter = readonly [from: number, to: number];

const isLeftOf = ({ along: [from, to] }: Extents, gutter: Gutter) => from + to < gutter[0] + gutter[1];

/** What is left of a gutter beside these. */
function narrowed(gutter: Gutter, items: readonly Extents[]): Gutter | undefined {
  const left = items.filter(item => isLeftOf(item, gutter));
  const right = items.filter(item => !isLeftOf(item, gutter));
  const from = Math.max(gutter[0], ...left.map(({ along }) => along[1]));
  const to = Math.min(gutter[1], ...right.map(({ along }) => along[0]));
  return to - from > LEAST_GUTTER ? [from, to] : undefined;
}

/** Between two texts that run side by side. */
function gutterIn(band: readonly Standing[]): Gutter | undefined {
  const columns = columnsOf(band);
  const at = columns.findIndex(
    (column, index) =>
      index > 0 && column.some(({ isText }) => isText) && columns[index - 1]?.some(({ isText }) => isText),
  );
  if (at < 1) return undefined;
  const from = Math.max(...columns.slice(0, at).flatMap(column => column.map(({ along }) => along[1])));
  const to = Math.min(...columns.slice(at).flatMap(column => column.map(({ along }) => along[0])));
  return to - from > LEAST_GUTTER ? [from, to] : undefined;
}

/** Texts in two languages are set in rows, as a table is. */
function isRow(band: readonly Extents[], gutter: Gutter) {
  const [left, ...moreLeft] = band.filter(item => isLeftOf(item, gutter));
  const [right, ...moreRight] = band.filter(item => !isLeftOf(item, gutter));
  if (!left || !right) return false;
  return !moreLeft.length && !moreRight.length && Math.abs(left.perp[1] - right.perp[1]) < SAME_HEIGHT;
}

export const lowOf = (items: readonly Extents[]) => Math.min(...items.map(({ perp }) => perp[0]));
export const highOf = (items: readonly Extents[]) => Math.max(...items.map(({ perp }) => perp[1]));

/** A short line on the left, nearer to what is below it. */
function isHeadingOf(
  below: readonly Standing[] | undefined,
  items: readonly Standing[],
  above: readonly Standing[],
  gutter: Gutter,
) {
  if (!below || !items.every(item => isLeftOf(item, gutter) && !item.isText)) return false;
  return lowOf(items) - highOf(below) < lowOf(above) - highOf(items);
}

/**
 * From top to bottom, each with its columns: what stands on one line is one band, and so are columns of text however long
 * they are.
 */
export function bandsWithColumns<Item extends Standing>(items: readonly Item[]): Item[][][] {
  const bands = bandsOf(items);
  const result: Item[][][] = [];
  /** The first band that isn't in the result yet. */
  let first = 0;
  for (let at = 0; at < bands.length; at++) {
    const found = gutterIn(bands[at] as Item[]);
    if (!found) continue;
    let [gutter, from, to] = [found, at, at + 1];
    for (; to < bands.length; to++) {
      const left = narrowed(gutter, bands[to] as Item[]);
      if (!left) break;
      gutter = left;
    }
    // Above, a short heading may be that of both columns.
    for (; from > first; from--) {
      const above = bands[from - 1] as Item[];
      const left = narrowed(gutter, above);
      if (!left || above.every(item => isLeftOf(item, left) && !item.isText)) break;
      gutter = left;
    }
    // Below, it can be that of a text which is as wide as both.
    while (to > at + 1 && isHeadingOf(bands[to], bands[to - 1] as Item[], bands[to - 2] as Item[], gutter)) to--;
    const region = bands.slice(from, to);
    const between = gutter;
    if (region.length > 1 && region.every(band => isRow(band, between))) continue;
    for (const band of bands.slice(first, from)) result.push(columnsOf(band));
    const all = region.flat();
    result.push([all.filter(item => isLeftOf(item, between)), all.filter(item => !isLeftOf(item, between))]);
    first = to;
    at = to - 1;
  }
  for (const band of bands.slice(first)) result.push(columnsOf(band));
  return result;
}
