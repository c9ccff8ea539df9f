import type { Size } from '../../geometry/geometry';
import type { GrayImage } from './grayImage';

/** In degrees. */
const MAX_ANGLE = 6;
/** Darker is ink. */
const DARK = 140;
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
function contrastAt(angle: number, points: Int32Array, { width, height }: Size) {
  const slope = Math.tan((angle * Math.PI) / 180);
  const offset = Math.ceil(Math.abs(slope) * width) + 1;
  const rows = new Uint32Array(height + 2 * offset);
  for (let at = 0; at < points.length; at += 2) {
    const row = Math.round((points[at + 1] as number) - (points[at] as number) * slope) + offset;
    rows[row] = (rows[row] as number) + 1;
  }
  return rows.reduce((sum, count) => sum + count * count, 0);
}

/** The angle that the lines follow, in degrees. */
function slopeOf(points: Int32Array, size: Size, maxAngle: number) {
  function bestOf(from: number, to: number, step: number) {
    let best = { angle: 0, contrast: -1 };
    for (let angle = from; angle <= to + 1e-9; angle += step) {
      const contrast = contrastAt(angle, points, size);
      if (contrast > best.contrast) best = { angle, contrast };
    }
    return best.angle;
  }
  const coarse = bestOf(-maxAngle, maxAngle, 0.5);
  return bestOf(coarse - 0.5, coarse + 0.5, 0.05);
}

/**
 * By how many degrees the lines of text rise to the right: turned clockwise by so much, the picture is level. 0 for one
 * without text.
 */
export function estimateSkew(image: GrayImage, maxAngle = MAX_ANGLE, threshold = DARK): number {
  const points = inkPoints(image, threshold);
  if (points.length < 2 * LEAST_POINTS) return 0;
  // Not -0.
  return Math.round(-100 * slopeOf(points, image, maxAngle)) / 100 || 0;
}

/** Blank paper between two sheets on one glass. Of the height of the picture. */
const LEAST_GAP = 0.03;
/** In degrees. What differs by less reads well together. */
const LEAST_DIFFERENCE = 1;
/** So much sharper have the lines to be along their own slope than along that of the others: a photo has none. */
const CLEARLY_SHARPER = 1.3;

/** The height between two sheets that were laid on the glass together, each askew in its own way. */
export function gapBetweenSheets(image: GrayImage): number | undefined {
  const points = inkPoints(image, DARK);
  const inked = new Uint8Array(image.height);
  for (let at = 1; at < points.length; at += 2) inked[points[at] as number] = 1;

  let last = -1;
  for (const [y, hasInk] of inked.entries()) {
    if (!hasInk) continue;
    const gap = last < 0 ? 0 : y - last;
    const middle = Math.round((last + y) / 2);
    last = y;
    if (gap > LEAST_GAP * image.height && lieApart(points, middle, image)) return middle;
  }
  return undefined;
}

function lieApart(points: Int32Array, height: number, size: Size) {
  const isOver = (at: number) => (points[at | 1] as number) < height;
  const over = points.filter((_, at) => isOver(at));
  const under = points.filter((_, at) => !isOver(at));
  if (Math.min(over.length, under.length) < 2 * LEAST_POINTS) return false;
  const [slope, other] = [slopeOf(over, size, MAX_ANGLE), slopeOf(under, size, MAX_ANGLE)];
  const isSharper = (part: Int32Array, own: number, foreign: number) =>
    contrastAt(own, part, size) > CLEARLY_SHARPER * contrastAt(foreign, part, size);
  return Math.abs(slope - other) > LEAST_DIFFERENCE && isSharper(over, slope, other) && isSharper(under, other, slope);
}
