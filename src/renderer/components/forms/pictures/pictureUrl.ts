import { createCanvas } from '../../../pdf/drawing/canvas';

/** A larger one is less work as a canvas. */
const MOST_PIXELS = 10_000;

const known = new WeakMap<HTMLCanvasElement, Map<number, string>>();

/**
 * A small picture as an image of the page, this much smaller: a canvas is a layer of its own, which the browser hands over
 * again with each letter that is typed anywhere.
 */
export function pictureUrl(picture: HTMLCanvasElement, part: number): string | undefined {
  const [width, height] = [picture.width, picture.height].map(length => Math.ceil(length * part)) as [number, number];
  if (width * height > MOST_PIXELS) return undefined;
  const urls = known.get(picture) ?? new Map<number, string>();
  known.set(picture, urls);
  const url = urls.get(part) ?? (part === 1 ? picture : reduced(picture, part, width, height)).toDataURL();
  urls.set(part, url);
  return url;
}

function reduced(picture: HTMLCanvasElement, part: number, width: number, height: number) {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) return picture;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, picture.width * part, picture.height * part);
  return canvas;
}
