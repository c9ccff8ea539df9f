import type { Point, Rect, Screen, Size } from '../shell/shell';

/** From a window to the one that opens from it, in pixels. */
export const CASCADE = 28;
/** The shell shows no narrower window. Two of them stand side by side on any usual screen. */
export const MIN_SIZE: Size = { width: 500, height: 500 };
/** What the program makes smaller or tiles gets no smaller than this where there is room. */
export const COMFORTABLE_SIZE: Size = { width: 760, height: 500 };
/** Of a first window, once it is no longer maximised. */
export const DEFAULT_SIZE: Size = { width: 1360, height: 880 };

export function centeredIn(size: Size, area: Rect, margin = 0): Rect {
  const width = Math.min(size.width, Math.max(1, area.width - 2 * margin));
  const height = Math.min(size.height, Math.max(1, area.height - 2 * margin));
  return {
    x: area.x + Math.round((area.width - width) / 2),
    y: area.y + Math.round((area.height - height) / 2),
    width,
    height,
  };
}

/** A step to the right and down; past an edge, it starts again at the opposite one. */
export function cascadeFrom(from: Rect, area: Rect, step: number): Rect {
  const width = Math.min(from.width, area.width);
  const height = Math.min(from.height, area.height);
  const next = (at: number, start: number, end: number) => (at + step > end ? start : Math.max(start, at + step));
  return {
    x: next(from.x, area.x, area.x + area.width - width),
    y: next(from.y, area.y, area.y + area.height - height),
    width,
    height,
  };
}

/** The point keeps its offset from the window's corner, as far as the window stays whole inside the area. */
export function placed(point: Point, offset: Point, size: Size, area: Rect): Rect {
  const width = Math.min(size.width, area.width);
  const height = Math.min(size.height, area.height);
  const held = (at: number, start: number, end: number) => Math.round(Math.max(start, Math.min(at, end)));
  return {
    x: held(point.x - offset.x, area.x, area.x + area.width - width),
    y: held(point.y - offset.y, area.y, area.y + area.height - height),
    width,
    height,
  };
}

/** A window as large as the area could not follow the pointer in it, and would hide the one it comes from. */
export function sizeToMove({ width, height }: Size, area: Rect): Size {
  const leavingRoom = (length: number, whole: number) => (length > 0.9 * whole ? Math.round(0.75 * whole) : length);
  return { width: leavingRoom(width, area.width), height: leavingRoom(height, area.height) };
}

/** Two halves at full height. In an area too narrow for both they overlap, each at the smallest width. */
export function sideBySide(area: Rect, minimum: Size): [left: Rect, right: Rect] {
  const middle = Math.round(area.width / 2);
  const half = (width: number) => Math.min(area.width, Math.max(width, minimum.width));
  const right = half(area.width - middle);
  return [
    { ...area, width: half(middle) },
    { ...area, x: area.x + area.width - right, width: right },
  ];
}

export const contains = ({ x, y, width, height }: Rect, point: Point) =>
  point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;

/** The work area of the screen nearest to a point. */
export const workAreaAt = (screens: readonly Screen[], point: Point) =>
  best(screens, ({ bounds }) => -distance(bounds, point)).workArea;

/** The work area of the screen that shows most of a window. */
export const workAreaOf = (screens: readonly Screen[], window: Rect) => {
  const centre = { x: window.x + window.width / 2, y: window.y + window.height / 2 };
  return best(screens, ({ bounds }) => sharedArea(bounds, window) || -distance(bounds, centre)).workArea;
};

const best = (screens: readonly Screen[], score: (screen: Screen) => number) =>
  screens.reduce((found, screen) => (score(screen) > score(found) ? screen : found));

const distance = ({ x, y, width, height }: Rect, point: Point) =>
  Math.hypot(Math.max(x - point.x, 0, point.x - x - width), Math.max(y - point.y, 0, point.y - y - height));

const sharedArea = (a: Rect, b: Rect) =>
  Math.max(0, Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x)) *
  Math.max(0, Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y));
