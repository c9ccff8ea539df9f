import { normalizeRect, type Point, type Rect } from '../../geometry/geometry';

/** In points. A side that was shorter from the beginning may stay so. */
const LEAST_SIDE = 4;

/**
 * The frame of a shape, one of whose handles is dragged to a point. The handle is given by its place on the frame: 0 is
 * the left or lower side, 1 the right or upper one, and 0.5 lies between them.
 */
export function dragFrame(from: Rect, [fx, fy]: Point, to: Point, keepsRatio: boolean): Rect {
  const corner = keepsRatio && fx !== 0.5 && fy !== 0.5;
  const sizes = [from[2] - from[0], from[3] - from[1]] as const;
  const growths = sizes.map((size, axis) => {
    const fixed = [fx, fy][axis] ? from[axis] : from[axis + 2];
    return Math.abs(((to[axis] as number) - (fixed as number)) / size);
  });
  const growth = corner && sizes[0] && sizes[1] ? Math.max(...growths) : undefined;

  function side(axis: 0 | 1, fraction: number): [number, number] {
    const [start, end, at, size] = [from[axis], from[axis + 2] as number, to[axis], sizes[axis]];
    if (fraction === 0.5) return [start, end];
    if (growth !== undefined) return fraction ? [start, start + growth * size] : [end - growth * size, end];
    return fraction ? [start, at] : [at, end];
  }
  const [[x1, x2], [y1, y2]] = [side(0, fx), side(1, fy)];
  const [left, bottom, right, top] = normalizeRect(x1, y1, x2, y2);
  const least = sizes.map(size => (size >= LEAST_SIDE ? LEAST_SIDE : 0)) as [number, number];
  return [left, bottom, Math.max(right, left + least[0]), Math.max(top, bottom + least[1])];
}
