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
  type Size,
  transformRect,
} from '../geometry/geometry';
import { displaySize, displayTransform, type PageSize, totalRotation } from '../geometry/pageSize';
import { rectFromVisualBox, visualSize } from '../geometry/viewGeometry';

/** How much of a thing stays on its page, in points: beyond the edge nobody would find it again. */
const LEAST_SEEN = 10;

/** As much of a move as leaves a part of what lies in these rectangles on the visible page. */
export function moveWithin([dx, dy]: Point, rects: readonly Rect[], view: Rect, leastSeen = LEAST_SEEN): Point {
  const [x1, y1, x2, y2] = boundsOf(rects.flatMap(rectCorners));
  const kept = (move: number, start: number, end: number, from: number, to: number) => {
    const seen = Math.min(leastSeen, end - start, to - from);
    return clamp(move, from + seen - end, to - seen - start);
  };
  return [kept(dx, x1, x2, view[0], view[2]), kept(dy, y1, y2, view[1], view[3])];
}

/**
 * How far each of these rectangles moves to be seen whole on the page to which they come, which may be smaller than
 * theirs: all by the same, where it has room for them together.
 */
export function movesOnto(rects: readonly Rect[], view: Rect): Point[] {
  if (!rects.length) return [];
  const together = moveWithin([0, 0], rects, view, Number.POSITIVE_INFINITY);
  return rects.map(rect => moveWithin(together, [rect], view, Number.POSITIVE_INFINITY));
}

export function bringOnto<Thing extends { rect: Rect }>(things: readonly Thing[], view: Rect): Thing[] {
  const moves = movesOnto(
    things.map(({ rect }) => rect),
    view,
  );
  return things.map((thing, at) => ({ ...thing, rect: moveRect(thing.rect, moves[at] as Point) }));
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

/**
 * The same on all pages, also on larger and smaller ones and on those that lie on their side: what stands in a corner
 * stays in it, as far from the edges, and what stands in the middle stays there.
 */
export function placeAtSameEdges(thing: Placed, from: TurnedPage, to: TurnedPage): Placed {
  const [before, after] = [from, to].map(({ size, rotation }) => displaySize(size, rotation)) as [Size, Size];
  const [left, top, right, bottom] = transformRect(displayTransform(from.size, from.rotation, 1), thing.rect);
  const startOn = (start: number, end: number, length: number, now: number) => {
    if (Math.abs(now - length) < 1) return start;
    const [free, room] = [length - (end - start), now - (end - start)];
    // What is as wide as its page stands in the middle.
    const share = free > 1 ? clamp(start / free, 0, 1) : 0.5;
    const atEdge = start + ((now - length) * Math.round(2 * share)) / 2;
    // As far from the edge as on a large plan, it would lie beside a small page.
    return atEdge < 0 || atEdge > room ? share * room : atEdge;
  };
  const at = applyMatrix(invertMatrix(displayTransform(to.size, to.rotation, 1)), [
    startOn(left, right, before.width, after.width),
    startOn(top, bottom, before.height, after.height),
  ]);
  const rect = rectFromVisualBox(at, right - left, bottom - top, totalRotation(to.size, to.rotation));
  const { rotation } = placeOnSheet(thing, from, to);
  return { rect: moveRect(rect, moveWithin([0, 0], [rect], to.size.view)), rotation };
}
