import type { ColumnEdges } from '../exportStructure';

/** Of the lines that begin or end at the usual place: fewer stand beside the text. */
const FEWEST = 0.2;
/** Of the lines that stand out. */
const BEYOND = 0.05;
/** Of the page: a label or a turned line tells nothing of the margins. */
const NARROWEST = 0.2;

/** The furthest place that many lines share, give or take a point: to the right, or else to the left. */
function edgeAt(places: readonly number[], isRight: boolean): number | undefined {
  const counts = new Map<number, number>();
  for (const x of places) counts.set(Math.round(x), (counts.get(Math.round(x)) ?? 0) + 1);
  const near = Array.from(counts.keys(), x => ({
    x,
    count: [x - 1, x, x + 1].reduce((sum, at) => sum + (counts.get(at) ?? 0), 0),
  }));
  const most = near.reduce((most, { count }) => Math.max(most, count), 0);
  const many = near.filter(({ count }) => count > 1 && count >= FEWEST * most).map(({ x }) => x);
  if (!many.length) return undefined;
  const furthest = isRight ? Math.max(...many) : Math.min(...many);
  return endOf(
    places.filter(x => Math.abs(x - furthest) <= 1),
    isRight,
  );
}

/** There may be more of them than a function takes. */
const endOf = (places: readonly number[], isRight: boolean) =>
  places.reduce((end, x) => (x > end === isRight ? x : end), isRight ? -Infinity : Infinity);

/** Where the lines of a text end, but for a few that stand out. */
export function sharedEnd(ends: readonly number[]): number | undefined {
  const shared = edgeAt(ends, true);
  return shared !== undefined && ends.filter(x => x > shared + 1).length <= BEYOND * ends.length ? shared : undefined;
}

/** Between the margins, by where the lines of all pages of one size begin and end. */
export function textEdges(starts: readonly number[], ends: readonly number[], width: number): ColumnEdges {
  const usual = { left: 0.12 * width, right: 0.88 * width };
  if (!starts.length || !ends.length) return usual;
  const left = edgeAt(starts, false) ?? endOf(starts, false);
  // Ragged lines don't tell where their paper ends: most have the same margin on both sides.
  const right = sharedEnd(ends) ?? Math.max(width - left, endOf(ends, true));
  if (right - left < NARROWEST * width) {
    return { left: Math.min(left, usual.left), right: Math.max(right, usual.right) };
  }
  return { left: Math.max(0, left), right: Math.min(width, right) };
}
