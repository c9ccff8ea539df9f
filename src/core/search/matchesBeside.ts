// One page searched in two readings of its text: what both have found counts once.
import { centerOf, type Rect, shareInside, vectorBetween } from '../geometry/geometry';
import type { SearchMatch } from './findInPage';

/** Of a match within others: then they say all that it does. */
const MOST = 0.9;
/** Two readings may place the same word so far apart along its line, and across it, in shares of its height. */
const [ALONG, ACROSS] = [2, 0.5];

/** Those of one reading that the other lacks. */
export function matchesBeside(matches: readonly SearchMatch[], others: readonly SearchMatch[]): SearchMatch[] {
  const left = new Set(matches);
  for (const other of others) {
    const same = Array.from(left, match => ({ match, distance: distanceBetween(match, other) }));
    const nearest = same.reduce((best, one) => (one.distance < best.distance ? one : best), {
      match: other,
      distance: Infinity,
    });
    left.delete(nearest.match);
  }
  // A number may have been found in part.
  const isWithin = (rect: Rect, { rects }: SearchMatch) =>
    rects.reduce((share, other) => share + shareInside(rect, other), 0) > MOST;
  return Array.from(left).filter(({ rects }) => !others.some(other => rects.every(rect => isWithin(rect, other))));
}

/** Infinite for what is not the same text on the same line. */
function distanceBetween(match: SearchMatch, other: SearchMatch) {
  const [[from], [to]] = [match.rects, other.rects];
  if (match.excerpt.match !== other.excerpt.match || match.pattern !== other.pattern || !from || !to) return Infinity;
  const [a = 1, b = 0] = match.places?.[0]?.item.transform ?? [];
  const [dx, dy] = vectorBetween(centerOf(from), centerOf(to));
  const length = Math.hypot(a, b) || 1;
  const [along, across] = [Math.abs(dx * a + dy * b) / length, Math.abs(dy * a - dx * b) / length];
  return along < ALONG * length && across < ACROSS * length ? along + across : Infinity;
}
