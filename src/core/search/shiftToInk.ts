// Copiers often write the text of a scan a little above or below the words that it stands for.
import {
  applyLinear,
  centerOf,
  invertMatrix,
  type Matrix,
  type Point,
  type Rect,
  transformRect,
} from '../geometry/geometry';
import type { GrayImage } from '../ocr/picture/grayImage';

/** So many lines, or words, tell it together: those of a whole page may stray in different ways. */
const NEAREST = 12;
/** Further away the next line begins. In shares of a line's height, as `linesOnPicture` gives it. */
const FURTHEST = 1.5;
/** How many more strokes have to lie there: a text that stands well stays. */
const LEAST_GAIN = 1.2;

function distanceTo([x1, y1, x2, y2]: Rect, [x, y]: Point) {
  return Math.hypot(Math.max(x1 - x, 0, x - x2), Math.max(y1 - y, 0, y - y2));
}

/** How far the words of a picture lie from their text, near a zone. `toPage` leads from the pixels to the page. */
export function shiftToInk(zone: Rect, lines: readonly Rect[], image: GrayImage, toPage: Matrix): Point {
  const toPixels = invertMatrix(toPage);
  const near = lines
    .map(line => ({ line, distance: distanceTo(line, centerOf(zone)) }))
    .sort((a, b) => a.distance - b.distance)
    .slice(0, NEAREST)
    .map(({ line }) => transformRect(toPixels, line));
  const [width, height] = near.reduce(([w, h], [x1, y1, x2, y2]) => [w + x2 - x1, h + y2 - y1], [0, 0]);
  const isUpright = width > height;
  const reach = Math.round((FURTHEST * Math.min(width, height)) / near.length);

  const strokes = new Float64Array(2 * reach + 1);
  for (const line of near) {
    const [x1, y1, x2, y2] = line.map(Math.round) as unknown as Rect;
    const [start, end, low, high] = isUpright ? [x1, x2, y1, y2] : [y1, y2, x1, x2];
    for (let row = low - reach; row < high + reach; row++) {
      const found = strokesAlong(image, row, start, end, isUpright);
      // The row belongs to the line for each shift that brings one of its rows there.
      for (let shift = Math.max(-reach, row - high + 1); shift <= Math.min(reach, row - low); shift++)
        strokes[shift + reach] = (strokes[shift + reach] as number) + found;
    }
  }
  const most = Math.max(...strokes);
  if (most <= LEAST_GAIN * (strokes[reach] as number)) return [0, 0];
  const shift = strokes.indexOf(most) - reach;
  return applyLinear(toPage, isUpright ? [0, shift] : [shift, 0]);
}

/** How much the shades change from pixel to pixel: on any ground, most between the strokes of small letters. */
function strokesAlong({ width, height, data }: GrayImage, row: number, start: number, end: number, isUpright: boolean) {
  const [rows, columns, step, next] = isUpright ? [height, width, width, 1] : [width, height, 1, width];
  if (row < 0 || row >= rows) return 0;
  let changes = 0;
  for (let at = Math.max(0, start); at < Math.min(end, columns - 1); at++) {
    const pixel = row * step + at * next;
    changes += Math.abs((data[pixel] as number) - (data[pixel + next] as number));
  }
  return changes;
}
