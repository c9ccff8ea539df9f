// What lies on a page, and may come to another one.
import { clamp } from '../../shared/clamp';
import {
  applyMatrix,
  boundsOf,
  invertMatrix,
  moveRect,
  type Point,
  type Rect,
  rectCorners,
  transformRect,
} from '../geometry/geometry';
import { displayTransform, type PageSize, totalRotation } from '../geometry/pageSize';
import { rectFromVisualBox, visualSize } from '../geometry/viewGeometry';

/** How much of a thing stays on its page, in points: beyond the edge nobody would find it again. */
const LEAST_SEEN = 10;

/** As much of a move as leaves a part of what lies in these rectangles on the visible page. */
export function moveWithin([dx, dy]: Point, rects: readonly Rect[], view: Rect): Point {
  const [x1, y1, x2, y2] = boundsOf(rects.flatMap(rectCorners));
  const kept = (move: number, start: number, end: number, from: number, to: number) => {
    const seen = Math.min(LEAST_SEEN, end - start);
    return clamp(move, from + seen - end, to - seen - start);
  };
  return [kept(dx, x1, x2, view[0], view[2]), kept(dy, y1, y2, view[1], view[3])];
}

/** In points, to the right and down: beside the model, which a copy would hide. */
const BESIDE: Point = [12, -12];
const MOST_STEPS = 20;
/** In points: nearer to each other, two look like one. */
const COINCIDENCE = 0.5;

const lieTogether = (a: Rect, b: Rect) => a.every((value, at) => Math.abs(value - (b[at] ?? 0)) < COINCIDENCE);

/** How far copies move together, by whole steps, so that none hides one of the others on their page. */
export function besideOthers(copies: readonly Rect[], others: readonly Rect[], [x, y] = BESIDE): Point {
  for (let steps = 0; steps < MOST_STEPS; steps++) {
    const move: Point = [x * steps, y * steps];
    if (!copies.some(copy => others.some(other => lieTogether(moveRect(copy, move), other)))) return move;
  }
  return [x * MOST_STEPS, y * MOST_STEPS];
}

/** A page, and how far it is turned besides its own rotation. */
export interface TurnedPage {
  size: PageSize;
  rotation: number;
}

interface Placed {
  rect: Rect;
  rotation: number;
}

/** On another page: at the same coordinates, and where that is turned in another way, upright at the same place as seen. */
export function placeOnSheet({ rect, rotation }: Placed, from: TurnedPage, to: TurnedPage): Placed {
  const [before, after] = [from, to].map(({ size, rotation }) => totalRotation(size, rotation)) as [number, number];
  if (before === after) return { rect, rotation };
  const [left, top] = transformRect(displayTransform(from.size, from.rotation, 1), rect);
  const at = applyMatrix(invertMatrix(displayTransform(to.size, to.rotation, 1)), [left, top]);
  const { width, height } = visualSize(rect, before);
  return { rect: rectFromVisualBox(at, width, height, after), rotation: (rotation + after - before + 360) % 360 };
}
