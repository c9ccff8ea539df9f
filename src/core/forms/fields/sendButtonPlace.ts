import { intersect, invertMatrix, type Rect, transformRect } from '../../geometry/geometry';
import { viewportTransform, visualSize } from '../../geometry/viewGeometry';

const [WIDTH, HEIGHT] = [160, 26];
const FROM_RIGHT = 30;
const FROM_BOTTOM = 24;
const GAP = 6;

/**
 * At the bottom right of the page as it is shown, above the fields that are there. On a page that is full of them it
 * lies over them, and on a small one it is smaller.
 */
export function sendButtonPlace(view: Rect, rotation: number, fields: readonly Rect[]): Rect {
  const toSeen = viewportTransform(view, 1, rotation);
  const page = visualSize(view, rotation);
  const [width, height] = [Math.min(WIDTH, page.width), Math.min(HEIGHT, page.height)];
  const left = Math.max(page.width - FROM_RIGHT - width, 0);
  const above = (bottom: number): Rect => [left, bottom - height, left + width, bottom];

  const lowest = above(Math.max(page.height - FROM_BOTTOM, height));
  const others = fields.map(rect => transformRect(toSeen, rect));
  let place = lowest;
  while (place[1] >= 0) {
    const inTheWay = others.filter(other => intersect(other, place));
    if (!inTheWay.length) break;
    place = above(Math.min(...inTheWay.map(([, top]) => top)) - GAP);
  }
  return transformRect(invertMatrix(toSeen), place[1] < 0 ? lowest : place);
}
