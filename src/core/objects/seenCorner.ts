import { applyMatrix, type Point, type Rect } from '../document/geometry';
import { localFrame } from '../document/viewGeometry';

/** The upper left corner of a frame as its content reads, in page space. */
export function seenCorner({ rect, rotation }: { rect: Rect; rotation: number }): Point {
  const { matrix, height } = localFrame(rect, rotation);
  return applyMatrix(matrix, [0, height]);
}
