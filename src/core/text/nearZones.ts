import { inflate, isInRect, type Rect, unionOf } from '../document/geometry';

/** In font sizes: no letter that is at most one wide shows further from its place. */
const REACH = 3;

/** Tells letters that may lie in a zone by their font size, by their places and by how wide they are. */
export function nearZones(zones: readonly Rect[]) {
  // Nearly all letters of a page are far from all zones.
  const [left, bottom, right, top] = zones.length ? zones.reduce(unionOf) : [0, 0, 0, 0];
  return (fontSize: number, x: number, y: number, width: number, advance: number) => {
    if (Math.abs(width) > fontSize || Math.abs(advance) > fontSize) return true;
    const reach = REACH * fontSize;
    const isAround = x > left - reach && x < right + reach && y > bottom - reach && y < top + reach;
    return isAround && zones.some(zone => isInRect([x, y], inflate(zone, reach)));
  };
}
