import { applyMatrix, boundsOf, type Rect } from '../geometry/geometry';
import type { TextFragment } from './textFragments';

/** A piece of a page's text that lies along a side of the page. */
export interface TextPiece {
  /** In page space. */
  rect: Rect;
  /** The turn of the page at which it reads upright. */
  rotation: 0 | 90 | 180 | 270;
}

/** Scans are often a little askew. */
const MOST_ASKEW = 10;

/** Null for slanting text. */
export function textPiece({
  transform,
  width,
  height,
}: Pick<TextFragment, 'transform' | 'width' | 'height'>): TextPiece | null {
  const [a, b, c, d, x, y] = transform;
  const angle = (Math.atan2(b, a) * 180) / Math.PI;
  const rotation = ((Math.round(angle / 90) * 90 + 360) % 360) as TextPiece['rotation'];
  if (Math.abs(angle - Math.round(angle / 90) * 90) > MOST_ASKEW) return null;

  const [length, size] = [Math.hypot(a, b), Math.hypot(c, d)];
  const above = height || size;
  if (!length || !size) return null;
  const along = [a / length, b / length, c / size, d / size, x, y] as const;
  const corners = [0, width].flatMap(right => [-0.22, 0.85].map(up => applyMatrix(along, [right, up * above])));
  return { rect: boundsOf(corners), rotation };
}
