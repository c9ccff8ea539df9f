import { multiplyMatrices, type Rect, type Size } from '../../../core/geometry/geometry';
import { localFrame } from '../../../core/geometry/viewGeometry';

/** Where the content of a comment reads upright: from its upper left corner as seen, y downwards, in points. */
export function uprightFrame({ rect, rotation }: { rect: Rect; rotation: number }): Size & { transform: string } {
  const { matrix, width, height } = localFrame(rect, rotation);
  return { width, height, transform: `matrix(${multiplyMatrices([1, 0, 0, -1, 0, height], matrix)})` };
}
