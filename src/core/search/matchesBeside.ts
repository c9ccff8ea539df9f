// One page searched in two readings of its text: what both have found counts once.
import { dot, inflate, mergeLineRects, type Point, type Rect, rectCorners, shareInside } from '../geometry/geometry';
import type { SearchMatch } from './findInPage';

/** Two readings may place the same text so far apart along its line, and across it, in shares of its size. */
const [ALONG, ACROSS] = [2, 0.5];
/** Less than half a digit. */
const MARGIN = 0.2;

/** Those of one reading that the other lacks. */
export function matchesBeside(matches: readonly SearchMatch[], others: readonly SearchMatch[]): SearchMatch[] {
  const left = new Set(matches);
  for (const other of others) {
    let [nearest, least]: [SearchMatch | undefined, number] = [undefined, Infinity];
    for (const match of left) {
      const distance = distanceBetween(match, other);
      if (distance < least) [nearest, least] = [match, distance];
    }
    if (nearest) left.delete(nearest);
  }
  // Of a number, one reading may have only a part.
  const areas = others.map(({ rects }) => mergeLineRects(rects));
  const isPart = ({ rects }: SearchMatch) => areas.some(area => rects.every(rect => isWithin(rect, area)));
  return Array.from(left).filter(match => !isPart(match));
}

/** Infinite for what is not the same text on the same line. */
function distanceBetween(match: SearchMatch, other: SearchMatch) {
  const [[from], [to]] = [match.rects, other.rects];
  if (match.excerpt.match !== other.excerpt.match || match.pattern !== other.pattern || !from || !to) return Infinity;
  const [a = 1, b = 0] = match.places?.[0]?.item.transform ?? [];
  const size = Math.hypot(a, b) || 1;
  const start = (rect: Rect, [x, y]: Point) => Math.min(...rectCorners(rect).map(corner => dot(corner, [x, y]))) / size;
  const between = (direction: Point) => Math.abs(start(from, direction) - start(to, direction)) / size;
  const [along, across] = [between([a, b]), between([-b, a])];
  return along < ALONG && across < ACROSS ? along + across : Infinity;
}

function isWithin(rect: Rect, areas: readonly Rect[]) {
  const [x1, y1, x2, y2] = rect;
  const inner = inflate(rect, -MARGIN * Math.min(x2 - x1, y2 - y1));
  return areas.some(area => shareInside(inner, area) > 0.99);
}
