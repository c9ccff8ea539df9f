// What a scanner adds to a page, taken out of the RGBA pixels of its picture.
import { type GrayImage, toGray } from './grayImage';

/** Darker than any paper, and than most pencils. */
const BORDER = 90;
const INK = 200;
/** A smudge without a pixel so dark is no speck. */
const DARK = 128;

/** The soft rim of a dark edge, in pixels. Left alone, it is a line that reads like bars before the text. */
const RIM = 3;

/** Of A4 at 300 dpi, for which the sizes of specks are told. */
const USUAL_WIDTH = 2480;

function whiten(rgba: Uint8ClampedArray, pixel: number) {
  rgba.fill(255, 4 * pixel, 4 * pixel + 3);
}

/** Whitens what is dark and reaches the edge of the picture, as far as `band` of its width and height. Answers how many pixels. */
export function clearDarkBorders(rgba: Uint8ClampedArray, width: number, height: number, band = 0.08): number {
  const { data } = toGray(rgba, width, height);
  const [bandX, bandY] = [width, height].map(side => Math.max(1, Math.round(side * band))) as [number, number];
  const isInBand = (x: number, y: number) => x < bandX || y < bandY || x >= width - bandX || y >= height - bandY;
  const stack: number[] = [];
  let rim: number[] = [];
  let whitened = 0;
  function reach(x: number, y: number, darkest = BORDER) {
    const pixel = y * width + x;
    if (x < 0 || y < 0 || x >= width || y >= height || (data[pixel] as number) >= INK || !isInBand(x, y)) return;
    if ((data[pixel] as number) >= darkest) {
      rim.push(pixel);
      return;
    }
    data[pixel] = 255;
    whiten(rgba, pixel);
    whitened++;
    stack.push(pixel);
  }
  function reachAround(pixel: number) {
    const [x, y] = [pixel % width, Math.floor(pixel / width)];
    reach(x - 1, y);
    reach(x + 1, y);
    reach(x, y - 1);
    reach(x, y + 1);
  }

  for (let x = 0; x < width; x++) for (const y of [0, height - 1]) reach(x, y);
  for (let y = 0; y < height; y++) for (const x of [0, width - 1]) reach(x, y);
  // Paper may be grey up to the edge.
  rim = [];
  for (let pixel = stack.pop(); pixel !== undefined; pixel = stack.pop()) reachAround(pixel);
  for (let step = 0; step < RIM; step++) {
    for (const pixel of rim) reach(pixel % width, Math.floor(pixel / width), INK);
    rim = [];
    for (const pixel of stack.splice(0)) reachAround(pixel);
  }
  return whitened;
}

/** In pixels: 6 for A4 at 300 dpi. */
const largestSpeck = (width: number) => Math.max(2, Math.round(6 * (width / USUAL_WIDTH) ** 2));

/**
 * Whitens small dark specks that lie alone: near other ink they may be a decimal point, an accent, or a dotted line.
 * Answers how many pixels.
 */
export function despeckle(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
  maxPixels = largestSpeck(width),
): number {
  const image = toGray(rgba, width, height);
  const reach = Math.max(4, Math.round((15 * width) / USUAL_WIDTH));
  const visited = new Uint8Array(image.data.length);
  const specks: number[] = [];
  for (let pixel = 0; pixel < visited.length; pixel++) {
    if (visited[pixel] || (image.data[pixel] as number) >= INK) continue;
    const group = groupAt(image, pixel, visited, maxPixels);
    if (group.some(member => (image.data[member] as number) < DARK) && isAlone(image, group, reach))
      specks.push(...group);
  }
  for (const pixel of specks) whiten(rgba, pixel);
  return specks.length;
}

/** The ink that hangs together with a pixel, also over corners; none when that is more than a speck. */
function groupAt({ width, height, data }: GrayImage, start: number, visited: Uint8Array, maxPixels: number) {
  const group = [start];
  const stack = [start];
  visited[start] = 1;
  for (let pixel = stack.pop(); pixel !== undefined; pixel = stack.pop()) {
    const [x, y] = [pixel % width, Math.floor(pixel / width)];
    for (let ny = Math.max(0, y - 1); ny <= Math.min(height - 1, y + 1); ny++) {
      for (let nx = Math.max(0, x - 1); nx <= Math.min(width - 1, x + 1); nx++) {
        const next = ny * width + nx;
        if (visited[next] || (data[next] as number) >= INK) continue;
        visited[next] = 1;
        stack.push(next);
        if (group.length <= maxPixels) group.push(next);
      }
    }
  }
  return group.length <= maxPixels ? group : [];
}

function isAlone({ width, height, data }: GrayImage, group: readonly number[], reach: number) {
  const columns = group.map(pixel => pixel % width);
  const rows = group.map(pixel => Math.floor(pixel / width));
  const [left, right] = [Math.max(0, Math.min(...columns) - reach), Math.min(width, Math.max(...columns) + reach + 1)];
  const [top, bottom] = [Math.max(0, Math.min(...rows) - reach), Math.min(height, Math.max(...rows) + reach + 1)];
  let ink = 0;
  for (let y = top; y < bottom; y++) {
    for (let x = left; x < right; x++) if ((data[y * width + x] as number) < INK) ink++;
  }
  return ink === group.length;
}
