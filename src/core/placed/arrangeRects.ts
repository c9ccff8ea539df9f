import {
  boundsOf,
  centerOf,
  moveRect,
  normalizeRect,
  type Rect,
  rectCorners,
  vectorBetween,
} from '../geometry/geometry';
import type { ArrangeOperation } from './arrangeLabels';

/** What an operation does to one side-to-side extent, x or y, so that it suits the model's. */
type Fit = (low: number, high: number, model: readonly [low: number, high: number]) => [low: number, high: number];

const moveBy = (low: number, high: number, distance: number): [number, number] => [low + distance, high + distance];

const toLow: Fit = (low, high, model) => moveBy(low, high, model[0] - low);
const toHigh: Fit = (low, high, model) => moveBy(low, high, model[1] - high);
const toMiddle: Fit = (low, high, model) => moveBy(low, high, (model[0] + model[1] - low - high) / 2);
const sizeFromLow: Fit = (low, _high, model) => [low, low + model[1] - model[0]];
const sizeFromHigh: Fit = (_low, high, model) => [high - model[1] + model[0], high];

const FITS: Readonly<Partial<Record<ArrangeOperation, { x?: Fit; y?: Fit }>>> = {
  left: { x: toLow },
  right: { x: toHigh },
  centerHorizontal: { x: toMiddle },
  top: { y: toHigh },
  bottom: { y: toLow },
  centerVertical: { y: toMiddle },
  sameWidth: { x: sizeFromLow },
  sameHeight: { y: sizeFromHigh },
  sameSize: { x: sizeFromLow, y: sizeFromHigh },
};

/** In the same order. The first is the model of the others, in page space: "left" is the page's, however it is turned. */
export function arrangeRects(rects: readonly Rect[], operation: ArrangeOperation): Rect[] {
  const sound = rects.map(rect => normalizeRect(...rect));
  const [model] = sound;
  if (!model) return sound;
  if (operation === 'distributeHorizontal') return distribute(sound, 0);
  if (operation === 'distributeVertical') return distribute(sound, 1);

  const keep: Fit = (low, high) => [low, high];
  const { x = keep, y = keep } = FITS[operation] ?? {};
  return sound.map(([x1, y1, x2, y2]) => {
    const [[left, right], [bottom, top]] = [x(x1, x2, [model[0], model[2]]), y(y1, y2, [model[1], model[3]])];
    return [left, bottom, right, top];
  });
}

/** With equal gaps between the outermost two, which stay; where there is no room, they overlap equally. */
function distribute(rects: readonly Rect[], axis: 0 | 1): Rect[] {
  const sizeOf = (rect: Rect) => rect[(axis + 2) as 2 | 3] - rect[axis];
  const inOrder = [...rects.entries()].sort(([, a], [, b]) => a[axis] - b[axis]);
  const [first, last] = [inOrder[0]?.[1], inOrder.at(-1)?.[1]];
  const placed = [...rects];
  if (!first || !last || rects.length < 3) return placed;

  const room = last[axis] + sizeOf(last) - first[axis] - rects.reduce((sum, rect) => sum + sizeOf(rect), 0);
  let at = first[axis];
  for (const [index, rect] of inOrder) {
    const move = at - rect[axis];
    placed[index] = moveRect(rect, axis ? [0, move] : [move, 0]);
    at += sizeOf(rect) + room / (rects.length - 1);
  }
  return placed;
}

/** All together to the middle of the page; in both directions without an axis. */
export function centerOnPage(rects: readonly Rect[], page: Rect, axis?: 'horizontal' | 'vertical'): Rect[] {
  const [dx, dy] = vectorBetween(centerOf(boundsOf(rects.flatMap(rectCorners))), centerOf(page));
  return rects.map(rect => moveRect(rect, [axis === 'vertical' ? 0 : dx, axis === 'horizontal' ? 0 : dy]));
}
