import { touches } from '../../geometry/boxes';
import {
  applyMatrix,
  inflate,
  invertMatrix,
  type Matrix,
  type Rect,
  rectCorners,
  type Size,
} from '../../geometry/geometry';
import type { Shape } from './blackenSamples';

/** Points: of larger pixels, what sticks out of a zone is plain to see. */
const LARGE_PIXEL = 1;

/** Where the zone lies in an image that the matrix draws. A large pixel is in it once half of it is covered. */
export function zoneInImage(zone: Rect, ctm: Matrix, { width, height }: Size): readonly Shape[] {
  const [a, b, c, d] = ctm;
  const pixel = Math.max(Math.hypot(a, b) / width, Math.hypot(c, d) / height);
  const inner = pixel > LARGE_PIXEL ? inflate(zone, -pixel / 2) : zone;
  const inverse = invertMatrix(ctm);
  return touches(inner, inner) ? [rectCorners(inner).map(corner => applyMatrix(inverse, corner))] : [];
}
