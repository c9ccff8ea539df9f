import type { Rect } from '../geometry/geometry';

/** A length for each side of a rectangle. */
export type Edges = Readonly<Record<'top' | 'right' | 'bottom' | 'left', number>>;

export const edgesOf = (lengthOf: (edge: keyof Edges) => number): Edges => ({
  top: lengthOf('top'),
  right: lengthOf('right'),
  bottom: lengthOf('bottom'),
  left: lengthOf('left'),
});

export const NO_EDGES = edgesOf(() => 0);

export const grownBy = ([x1, y1, x2, y2]: Rect, { top, right, bottom, left }: Edges): Rect => [
  x1 - left,
  y1 - bottom,
  x2 + right,
  y2 + top,
];

/** How far the outer rectangle reaches beyond the inner one, on those sides where it does. */
export const edgesBetween = (inner: Rect, outer: Rect): Edges => ({
  top: Math.max(outer[3] - inner[3], 0),
  right: Math.max(outer[2] - inner[2], 0),
  bottom: Math.max(inner[1] - outer[1], 0),
  left: Math.max(inner[0] - outer[0], 0),
});
