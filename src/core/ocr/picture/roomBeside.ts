import type { GrayImage } from './grayImage';
import { type InkTone, isInk } from './ink';
import type { PixelBox } from './pixelBox';

/** Of the height of a line, what is drawn in its way: specks are smaller. */
const IN_THE_WAY = 0.2;

/** In pixels, how far a line can grow until something is in its way. Absent where that is the edge of the picture. */
export function roomBeside(image: GrayImage, box: PixelBox, tone: InkTone): { before?: number; after?: number } {
  const { width, height, data } = image;
  const [top, bottom] = [Math.max(0, box.y0), Math.min(height, box.y1)];
  function isFree(x: number) {
    let ink = 0;
    for (let y = top; y < bottom; y++) if (isInk(data[y * width + x] as number, tone)) ink++;
    return ink < IN_THE_WAY * (bottom - top);
  }
  // The soft edge of the last letter.
  let [before, after] = [2, 2];
  while (box.x0 - before >= 0 && isFree(box.x0 - before)) before++;
  while (box.x1 + after < width && isFree(box.x1 + after)) after++;
  return { ...(box.x0 - before >= 0 && { before }), ...(box.x1 + after < width && { after }) };
}
