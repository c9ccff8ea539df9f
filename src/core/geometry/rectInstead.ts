import { centerOf, fitInto, type Rect, type Size } from './geometry';
import { rectAroundCenter, visualSize } from './viewGeometry';

/** Less is a rounded pixel, and no other shape. */
const SAME_SHAPE = 0.02;

/**
 * Where a picture comes that takes the place of another: as large as that place allows, and no more stretched than the
 * one before. Sizes are in pixels.
 */
export function rectInstead(rect: Rect, rotation: number, before: Size, picture: Size): Rect {
  if (Math.abs((picture.width * before.height) / (before.width * picture.height) - 1) < SAME_SHAPE) return rect;
  const room = visualSize(rect, rotation);
  const [wide, high] = [room.width / before.width, room.height / before.height];
  const { width, height } = fitInto(picture.width * wide, picture.height * high, room.width, room.height);
  return rectAroundCenter(centerOf(rect), width, height, rotation);
}
