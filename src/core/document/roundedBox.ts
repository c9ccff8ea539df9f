import type { Point, Rect } from '../geometry/geometry';
import type { PathStep } from '../text/lines/paragraphLayout';

/** How far the control points of a quarter circle are from its ends, as a part of the radius. */
const KAPPA = 0.5522847498;

/** A box whose corners are quarters of ellipses. */
export function roundedBox([x1, y1, x2, y2]: Rect, rx: number, ry = rx): PathStep[] {
  const [inX, inY] = [rx * (1 - KAPPA), ry * (1 - KAPPA)];
  const line = (to: Point): PathStep => ({ op: 'L', points: [to] });
  const curve = (...points: Point[]): PathStep => ({ op: 'C', points });
  return [
    { op: 'M', points: [[x1 + rx, y1]] },
    line([x2 - rx, y1]),
    curve([x2 - inX, y1], [x2, y1 + inY], [x2, y1 + ry]),
    line([x2, y2 - ry]),
    curve([x2, y2 - inY], [x2 - inX, y2], [x2 - rx, y2]),
    line([x1 + rx, y2]),
    curve([x1 + inX, y2], [x1, y2 - inY], [x1, y2 - ry]),
    line([x1, y1 + ry]),
    curve([x1, y1 + inY], [x1 + inX, y1], [x1 + rx, y1]),
    { op: 'Z', points: [] },
  ];
}

export const ellipseIn = (box: Rect) => roundedBox(box, (box[2] - box[0]) / 2, (box[3] - box[1]) / 2);
