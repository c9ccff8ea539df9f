import { inflate, isInRect, type Point, type Rect, unionOf } from '../document/geometry';

/** In font sizes: no letter that is at most one wide shows further from its place. */
const REACH = 3;

/** Tells letters of this size that may lie in a zone, by their places and by how wide they are. */
export function nearZones(zones: readonly Rect[], fontSize: number) {
  const around = zones.map(zone => inflate(zone, REACH * fontSize));
  // Nearly all letters of a page are far from all zones.
  const [left, bottom, right, top] = around.length ? around.reduce(unionOf) : [0, 0, 0, 0];
  const isWide = (length: number) => length > fontSize || length < -fontSize;
  return (place: Point, width: number, advance: number) => {
    if (isWide(width) || isWide(advance)) return true;
    const [x, y] = place;
    return x > left && x < right && y > bottom && y < top && around.some(area => isInRect(place, area));
  };
}
