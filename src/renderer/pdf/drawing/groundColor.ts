import type { Rect } from '../../../core/document/geometry';
import { contextOf, createCanvas, isFinished } from './canvas';

const [WIDTH, HEIGHT] = [32, 8];

/** The colour that most of a part of a page's picture has. `part` is in shares of the page as it is shown. */
export function groundColor(holder: Element, [x1, y1, x2, y2]: Rect): string | undefined {
  const picture = [...holder.querySelectorAll('canvas')].find(isFinished);
  if (!picture) return undefined;
  const { width, height } = picture;
  const context = contextOf(createCanvas(WIDTH, HEIGHT));
  context.imageSmoothingEnabled = false;
  const part = [x1 * width, y1 * height, (x2 - x1) * width, (y2 - y1) * height] as const;
  context.drawImage(picture, ...part, 0, 0, WIDTH, HEIGHT);
  const counts = new Map<number, number>();
  for (const pixel of new Uint32Array(context.getImageData(0, 0, WIDTH, HEIGHT).data.buffer))
    counts.set(pixel, (counts.get(pixel) ?? 0) + 1);
  const [[most] = [0]] = [...counts].sort(([, a], [, b]) => b - a);
  return `rgb(${most & 255} ${(most >> 8) & 255} ${(most >> 16) & 255})`;
}
