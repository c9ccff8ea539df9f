import type { ColumnEdges } from './exportStructure';

/** Ends that differ by less stand below each other, in points. */
const SAME = 1.5;
/** Of the lines that begin or end at the usual place: fewer stand beside the text. */
const FEWEST = 0.2;

/** Of the lines that stand out. */
const BEYOND = 0.05;

/** The furthest place that many lines share. */
function edgeAt(places: readonly number[], isFurther: (a: number, b: number) => boolean): number | undefined {
  const counted = places.map(x => ({ x, count: places.filter(other => Math.abs(other - x) < SAME).length }));
  const most = Math.max(...counted.map(({ count }) => count));
  const many = counted.filter(({ count }) => count > 1 && count >= FEWEST * most);
  return many.reduce<number | undefined>(
    (best, { x }) => (best === undefined || isFurther(x, best) ? x : best),
    undefined,
  );
}

/** Between the margins, by where the lines of all pages of one size begin and end. */
export function textEdges(starts: readonly number[], ends: readonly number[], width: number): ColumnEdges {
  if (!starts.length || !ends.length) return { left: 0.12 * width, right: 0.88 * width };
  const left = edgeAt(starts, (a, b) => a < b) ?? Math.min(...starts);
  const shared = edgeAt(ends, (a, b) => a > b);
  // Ragged lines don't tell where their paper ends: most have the same margin on both sides.
  const isShared = shared !== undefined && ends.filter(x => x > shared + SAME).length <= BEYOND * ends.length;
  const right = isShared ? shared : Math.max(width - left, ...ends);
  return { left: Math.max(0, left), right: Math.min(width, right) };
}
