import type { GrayImage } from './grayImage';
import { inkIn, inkToneIn } from './ink';
import type { PixelBox } from './pixelBox';

/** What hangs together of the ink in a box, from the left. */
export function shapesIn(image: GrayImage, box: PixelBox): PixelBox[] {
  const { x, y, width, data } = inkIn(image, box, inkToneIn(image, box));
  const shapes: PixelBox[] = [];
  for (let first = 0; first < data.length; first++) {
    if (!data[first]) continue;
    const shape = { x0: Infinity, x1: 0, y0: Infinity, y1: 0 };
    const open = [first];
    data[first] = 0;
    for (let pixel = open.pop(); pixel !== undefined; pixel = open.pop()) {
      const [column, row] = [pixel % width, Math.floor(pixel / width)];
      shape.x0 = Math.min(shape.x0, x + column);
      shape.x1 = Math.max(shape.x1, x + column + 1);
      shape.y0 = Math.min(shape.y0, y + row);
      shape.y1 = Math.max(shape.y1, y + row + 1);
      for (const next of [pixel - width, pixel + width, column ? pixel - 1 : -1, column < width - 1 ? pixel + 1 : -1]) {
        if (!data[next]) continue;
        data[next] = 0;
        open.push(next);
      }
    }
    shapes.push(shape);
  }
  return shapes.sort((a, b) => a.x0 - b.x0);
}
