import type { GrayImage } from './grayImage';

const MOST_POINTS = 60_000;
/** With fewer there is no text to measure. */
const LEAST_POINTS = 100;

/** Of the longer side of a picture: what is taller has no lines of text, but is a dark edge, a rule or a photo. */
const TALLEST = 0.03;

/**
 * The places of dark pixels that may belong to text, x and y in turn, spread evenly. What a scanner shows around the
 * paper is left out: it outweighs all letters, and lies level on every picture.
 */
function inkPoints({ width, height, data }: GrayImage, threshold: number) {
  const tallest = TALLEST * Math.max(width, height);
  const starts = new Int32Array(width).fill(-1);
  const runs: [x: number, from: number, to: number][] = [];
  let count = 0;
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const from = starts[x] as number;
      if ((data[at] as number) < threshold) {
        if (from < 0) starts[x] = y;
      } else if (from >= 0) {
        starts[x] = -1;
        if (!from || y - from > tallest) continue;
        runs.push([x, from, y]);
        count += y - from;
      }
    }
  }
  const every = Math.max(1, Math.ceil(count / MOST_POINTS));
  const points = new Int32Array(2 * Math.ceil(count / every));
  let [found, filled] = [0, 0];
  for (const [x, from, to] of runs) {
    for (let y = from; y < to; y++) {
      if (found++ % every) continue;
      points[filled++] = x;
      points[filled++] = y;
    }
  }
  return points;
}

/** High when the points gather on few rows, that is when the angle follows the lines of text. */
function contrastAt(angle: number, points: Int32Array, { width, height }: GrayImage) {
  const slope = Math.tan((angle * Math.PI) / 180);
  const offset = Math.ceil(Math.abs(slope) * width) + 1;
  const rows = new Uint32Array(height + 2 * offset);
  for (let at = 0; at < points.length; at += 2) {
    const row = Math.round((points[at + 1] as number) - (points[at] as number) * slope) + offset;
    rows[row] = (rows[row] as number) + 1;
  }
  return rows.reduce((sum, count) => sum + count * count, 0);
}

/**
 * By how many degrees the lines of text rise to the right: turned clockwise by so much, the picture is level. 0 for one
 * without text.
 */
export function estimateSkew(image: GrayImage, maxAngle = 6, threshold = 140): number {
  const points = inkPoints(image, threshold);
  if (points.length < 2 * LEAST_POINTS) return 0;

  function bestOf(from: number, to: number, step: number) {
    let best = { angle: 0, contrast: -1 };
    for (let angle = from; angle <= to + 1e-9; angle += step) {
      const contrast = contrastAt(angle, points, image);
      if (contrast > best.contrast) best = { angle, contrast };
    }
    return best.angle;
  }
  const coarse = bestOf(-maxAngle, maxAngle, 0.5);
  // Not -0.
  return Math.round(-100 * bestOf(coarse - 0.5, coarse + 0.5, 0.05)) / 100 || 0;
}
