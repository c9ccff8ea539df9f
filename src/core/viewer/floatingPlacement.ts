// Where small windows that float over the document come to lie, in pixels.
import { clamp } from '../../shared/clamp';
import type { Size } from '../geometry/geometry';

export interface ScreenRect extends Size {
  x: number;
  y: number;
}

/** The corner for a box that wants to be at x, y. One that is larger than the view shows its top left. */
export const keepInView = (x: number, y: number, box: Size, view: Size) => ({
  x: clamp(x, 0, Math.max(0, view.width - box.width)),
  y: clamp(y, 0, Math.max(0, view.height - box.height)),
});

/** A place in the area that leaves the zone free, on the side where most of the window fits. */
export function besideZone(size: Size, zone: ScreenRect, area: ScreenRect, margin: number, least: Size): ScreenRect {
  const [left, top] = [area.x + margin, area.y + margin];
  const [right, bottom] = [area.x + area.width - margin, area.y + area.height - margin];
  const [middleX, middleY] = [zone.x + zone.width / 2, zone.y + zone.height / 2];

  // Each is as near to the middle of the zone as its side allows.
  const within = (x1: number, y1: number, x2: number, y2: number): ScreenRect => {
    const [width, height] = [Math.min(size.width, x2 - x1), Math.min(size.height, y2 - y1)];
    const [x, y] = [clamp(middleX - width / 2, x1, x2 - width), clamp(middleY - height / 2, y1, y2 - height)];
    return { x, y, width, height };
  };
  const [best] = [
    within(zone.x + zone.width + margin, top, right, bottom),
    within(left, top, zone.x - margin, bottom),
    within(left, zone.y + zone.height + margin, right, bottom),
    within(left, top, right, zone.y - margin),
  ]
    .filter(({ width, height }) => width >= least.width && height >= least.height)
    .sort((a, b) => b.width * b.height - a.width * a.height);

  const { x, y, width, height } = best ?? {
    ...size,
    x: middleX < area.x + area.width / 2 ? Math.max(left, right - size.width) : left,
    y: middleY < area.y + area.height / 2 ? Math.max(top, bottom - size.height) : top,
  };
  return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
}
