// Text marks in a PDF (ISO 32000-1, 12.5.6.10). The standard and most programs name a quadrilateral's corners in different
// orders. In both, the first two lie along the text.

import type { TextMark } from '../comments/annotation';
import { applyMatrix, boundsOf, type Point, type Rect, vectorBetween } from './geometry';
import { localFrame } from './viewGeometry';

/** /QuadPoints: for each quad the corners as the text sees them, top left, top right, bottom left, bottom right. */
export const quadPoints = ({ quads, rotation }: Pick<TextMark, 'quads' | 'rotation'>): number[] =>
  quads.flatMap(quad => {
    const [x1, y1, x2, y2] = quad;
    if (!rotation) return [x1, y2, x2, y2, x1, y1, x2, y1];
    const { matrix, width, height } = localFrame(quad, rotation);
    const corners: Point[] = [
      [0, height],
      [width, height],
      [0, 0],
      [width, 0],
    ];
    return corners.flatMap(corner => applyMatrix(matrix, corner));
  });

/** The boxes around the quads of a file. One with a corner missing is none. */
export function quadBoxes(points: readonly number[]): Rect[] {
  const quads: Rect[] = [];
  for (let at = 0; at + 8 <= points.length; at += 8) {
    const box = boundsOf([0, 2, 4, 6].map(next => [points[at + next] as number, points[at + next + 1] as number]));
    if (box.every(Number.isFinite)) quads.push(box);
  }
  return quads;
}

/** How the marked text runs. The longest quad tells it: that of a single letter may be higher than wide. */
export function rotationOfQuads(points: readonly number[]): TextMark['rotation'] {
  let [longest, rotation]: [number, TextMark['rotation']] = [0, undefined];
  for (let at = 0; at + 8 <= points.length; at += 8) {
    const corner = (index: number): Point => [points[at + 2 * index] as number, points[at + 2 * index + 1] as number];
    const to = (index: number) => vectorBetween(corner(0), corner(index));
    const [dx, dy] = to(1);
    const length = Math.hypot(dx, dy);
    if (!(length > longest)) continue;
    longest = length;
    // Some programs begin with another corner: text that stands higher than long, or seems to run back, is upright.
    if (Math.abs(dy) > Math.abs(dx)) {
      const height = Math.min(Math.hypot(...to(2)), Math.hypot(...to(3)));
      rotation = length < height ? undefined : dy > 0 ? 90 : 270;
    } else rotation = dx < 0 && to(2)[1] > 0 ? 180 : undefined;
  }
  return rotation;
}
