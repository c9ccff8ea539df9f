// The part of a page that the view shows: left, top, right and bottom as fractions of the page as it is shown.
import { clamp } from '../../shared/clamp';
import { intersect, type Rect } from '../geometry/geometry';
import { type Box, boxAt, type PageLayout, rectOfBox } from './pageLayout';

export interface PageArea {
  index: number;
  area: Rect;
}

export interface VisibleArea extends PageArea {
  /** Of the two pages before and after, those that are in view. */
  others: PageArea[];
}

export function visibleArea(layout: PageLayout, view: Box, index: number): VisibleArea | null {
  function areaOf(index: number): PageArea[] {
    const box = boxAt(layout, index);
    const seen = box && box.width >= 1 && box.height >= 1 && intersect(rectOfBox(box), rectOfBox(view));
    if (!seen) return [];
    const across = (x: number) => clamp((x - box.left) / box.width, 0, 1);
    const down = (y: number) => clamp((y - box.top) / box.height, 0, 1);
    return [{ index, area: [across(seen[0]), down(seen[1]), across(seen[2]), down(seen[3])] }];
  }
  const [main] = areaOf(index);
  return main ? { ...main, others: [-2, -1, 1, 2].flatMap(step => areaOf(index + step)) } : null;
}

export const isWholePage = ([left, top, right, bottom]: Rect) =>
  Math.max(left, top) <= 0.001 && Math.min(right, bottom) >= 0.999;

/** Their places, as fractions of the frame. */
export const FRAME_HANDLES = {
  nw: [0, 0],
  n: [0.5, 0],
  ne: [1, 0],
  e: [1, 0.5],
  se: [1, 1],
  s: [0.5, 1],
  sw: [0, 1],
  w: [0, 0.5],
} as const;

export type FrameHandle = keyof typeof FRAME_HANDLES;

export const MIN_FRAME = 0.03;

/** The frame after a handle has moved, and the zoom that it stands for: a smaller frame is a factor above 1. */
export function resizeFrame(area: Rect, handle: FrameHandle, dx: number, dy: number): { area: Rect; factor: number } {
  const [l, t, r, b] = area;
  const [w, h] = [r - l, b - t];
  const [left, top] = [handle.includes('w'), handle.includes('n')];

  if (handle === 'e' || handle === 'w') {
    const [x1, x2] = left ? [clamp(l + dx, 0, r - MIN_FRAME), r] : [l, clamp(r + dx, l + MIN_FRAME, 1)];
    return { area: [x1, t, x2, b], factor: w / (x2 - x1) };
  }
  if (handle === 'n' || handle === 's') {
    const [y1, y2] = top ? [clamp(t + dy, 0, b - MIN_FRAME), b] : [t, clamp(b + dy, t + MIN_FRAME, 1)];
    return { area: [l, y1, r, y2], factor: h / (y2 - y1) };
  }

  // A corner keeps the proportions: the direction in which it has moved most decides.
  const [kx, ky] = [1 + (left ? -dx : dx) / w, 1 + (top ? -dy : dy) / h];
  const most = Math.min((left ? r : 1 - l) / w, (top ? b : 1 - t) / h);
  const k = clamp(Math.abs(kx - 1) >= Math.abs(ky - 1) ? kx : ky, MIN_FRAME / Math.min(w, h), most);
  const [x, y] = [left ? r - w * k : l, top ? b - h * k : t];
  const onPage = (fraction: number) => clamp(fraction, 0, 1);
  return { area: [onPage(x), onPage(y), onPage(x + w * k), onPage(y + h * k)], factor: 1 / k };
}
