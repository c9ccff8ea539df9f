import type { GrayImage } from './grayImage';
import { createGroups } from './joinedGroups';
import { type PixelBox, surround } from './pixelBox';

/** What looks like a line of text. */
export interface InkedLine {
  box: PixelBox;
  /** Its letters are lighter than what they stand on. */
  isLight: boolean;
  /** How many letters it has that stand apart, without upright strokes: a bar code has nothing else. */
  letters: number;
}

/** Dots per inch at which the letters of small print are still apart. */
export const FINENESS = 150;

// In inches.
/** Around a place, whose shades tell what is its ground. Wide and low, as lines and bars are. */
const [AROUND_X, AROUND_Y] = [0.2, 0.07];
/** Of letters. */
const [LOWEST, HIGHEST] = [0.035, 1];

/** Ink differs from what is around it by so much. */
const CONTRAST = 35;
/** A ground so dark bears light letters. */
const DARK = 110;

// Of a letter, or of some that touch each other, in shares of its height or of the box around it.
const WIDEST = 12;
const LEAST_INK = 0.1;
/** Only narrow letters fill more. */
const MOST_INK = 0.85;
const NARROW = 0.6;

// Of the letters of a line, in multiples of their height.
const WIDEST_GAP = 1.2;
const MOST_DIFFERENCE = 2.5;
/** Of the lower one, beside the other. */
const COMMON = 0.6;
/** A single letter is more often a speck, or a part of a drawing. */
const SHORTEST = 1.2;

interface Blob extends PixelBox {
  ink: number;
  isLight: boolean;
}

/** The share of its box. */
const filled = ({ x0, x1, y0, y1, ink }: Blob) => ink / ((x1 - x0 + 1) * (y1 - y0 + 1));

/** The lines of a level picture that look like text, and have none of these words on them. */
export function findUnread(image: GrayImage, dpi: number, words: readonly PixelBox[]): InkedLine[] {
  const times = Math.max(1, Math.floor(dpi / FINENESS));
  const [small, scale] = [reduced(image, times), 1 / times];
  const inch = dpi * scale;
  const read = coveredBy(words, small, scale);
  const letters = blobsOf(small, inch, read).filter(blob => {
    const [width, height] = [blob.x1 - blob.x0 + 1, blob.y1 - blob.y0 + 1];
    const share = filled(blob);
    return (
      height >= LOWEST * inch &&
      height <= HIGHEST * inch &&
      width <= WIDEST * height &&
      share > LEAST_INK &&
      (share <= MOST_INK || width <= NARROW * height)
    );
  });
  return linesOf(letters).map(({ box: { x0, x1, y0, y1 }, ...line }) => ({
    ...line,
    box: {
      x0: Math.floor(x0 / scale),
      y0: Math.floor(y0 / scale),
      x1: Math.ceil((x1 + 1) / scale),
      y1: Math.ceil((y1 + 1) / scale),
    },
  }));
}

/** So many times smaller. Whole numbers take a quarter of the time of others. */
function reduced({ width, height, data }: GrayImage, times: number): GrayImage {
  const size = { width: Math.floor(width / times), height: Math.floor(height / times) };
  const small = new Uint8Array(size.width * size.height);
  const share = 1 / times ** 2;
  for (let y = 0, at = 0; y < size.height; y++) {
    for (let x = 0; x < size.width; x++, at++) {
      let sum = 0;
      for (let row = 0, from = y * times * width + x * times; row < times; row++, from += width)
        for (let pixel = from; pixel < from + times; pixel++) sum += data[pixel] as number;
      small[at] = sum * share;
    }
  }
  return { ...size, data: small };
}

function coveredBy(words: readonly PixelBox[], { width, height }: GrayImage, scale: number) {
  const covered = new Uint8Array(width * height);
  for (const { x0, x1, y0, y1 } of words) {
    const [left, right] = [Math.max(0, Math.floor(x0 * scale) - 1), Math.min(width, Math.ceil(x1 * scale) + 1)];
    for (let y = Math.max(0, Math.floor(y0 * scale) - 1); y < Math.min(height, Math.ceil(y1 * scale) + 1); y++)
      covered.fill(1, y * width + left, y * width + Math.max(left, right));
  }
  return covered;
}

/** Ink that hangs together, dark on light or light on dark. */
function blobsOf(image: GrayImage, inch: number, read: Uint8Array): Blob[] {
  const { runs, rows } = inkRuns(image, inch, read);
  const groups = createGroups(runs.length);
  for (let y = 1; y + 1 < rows.length; y++) joinRows(runs, rows.slice(y - 1, y + 2), groups.join);
  return groups.all().map(group => {
    const blob: Blob = { x0: image.width, y0: image.height, x1: 0, y1: 0, ink: 0, isLight: false };
    for (const member of group) {
      const { y, start, end, isLight } = runs[member] as InkRun;
      blob.x0 = Math.min(blob.x0, start);
      blob.x1 = Math.max(blob.x1, end);
      blob.y0 = Math.min(blob.y0, y);
      blob.y1 = Math.max(blob.y1, y);
      blob.ink += end - start + 1;
      blob.isLight = isLight;
    }
    return blob;
  });
}

/** Pixels of ink side by side, from `start` to `end`. */
interface InkRun {
  y: number;
  start: number;
  end: number;
  isLight: boolean;
}

/** Row by row; `rows` tells how many there are above each row, and at last how many there are. */
function inkRuns({ width, height, data }: GrayImage, inch: number, read: Uint8Array) {
  const [reachX, reachY] = [Math.round(AROUND_X * inch), Math.round(AROUND_Y * inch)];
  /** Of the shades in each column, over the rows around the present one. */
  const columns = new Uint32Array(width);
  const addRow = (y: number, sign: 1 | -1) => {
    for (let x = 0, at = y * width; x < width; x++, at++)
      columns[x] = (columns[x] as number) + sign * (data[at] as number);
  };
  for (let y = 0; y < Math.min(reachY, height); y++) addRow(y, 1);

  const runs: InkRun[] = [];
  const rows = [0];
  for (let y = 0; y < height; y++) {
    if (y + reachY < height) addRow(y + reachY, 1);
    if (y - reachY - 1 >= 0) addRow(y - reachY - 1, -1);
    const around = Math.min(height - 1, y + reachY) - Math.max(0, y - reachY) + 1;
    let sum = 0;
    for (let x = 0; x < Math.min(reachX, width); x++) sum += columns[x] as number;
    let kind = 0;
    for (let x = 0, at = y * width; x < width; x++, at++) {
      if (x + reachX < width) sum += columns[x + reachX] as number;
      if (x - reachX - 1 >= 0) sum -= columns[x - reachX - 1] as number;
      const mean = sum / (around * (Math.min(width - 1, x + reachX) - Math.max(0, x - reachX) + 1));
      const shade = data[at] as number;
      const isLight = mean < DARK;
      const next = read[at] || (isLight ? shade - mean : mean - shade) < CONTRAST ? 0 : isLight ? 2 : 1;
      if (next && next === kind) (runs.at(-1) as InkRun).end = x;
      else if (next) runs.push({ y, start: x, end: x, isLight: next === 2 });
      kind = next;
    }
    rows.push(runs.length);
  }
  return { runs, rows };
}

/** Joins the runs of two rows that touch each other: those from `above` on, and those from `first` on. */
function joinRows(
  runs: readonly InkRun[],
  [above = 0, first = 0, end = 0]: readonly number[],
  join: (one: number, other: number) => void,
) {
  for (let here = first, there = above; here < end && there < first; ) {
    const [one, other] = [runs[here], runs[there]] as [InkRun, InkRun];
    if (one.isLight === other.isLight && one.start <= other.end + 1 && other.start <= one.end + 1) join(here, there);
    if (one.end < other.end) here++;
    else there++;
  }
}

function linesOf(letters: readonly Blob[]): InkedLine[] {
  const sorted = letters.toSorted((a, b) => a.x0 - b.x0);
  const groups = createGroups(sorted.length);
  for (const [at, one] of sorted.entries()) {
    const height = one.y1 - one.y0 + 1;
    for (let next = at + 1; next < sorted.length; next++) {
      const other = sorted[next] as Blob;
      const gap = other.x0 - one.x1;
      if (gap > WIDEST_GAP * MOST_DIFFERENCE * height) break;
      const otherHeight = other.y1 - other.y0 + 1;
      const [lower, higher] = [Math.min(height, otherHeight), Math.max(height, otherHeight)];
      const common = Math.min(one.y1, other.y1) - Math.max(one.y0, other.y0) + 1;
      if (
        one.isLight === other.isLight &&
        gap <= WIDEST_GAP * higher &&
        higher <= MOST_DIFFERENCE * lower &&
        common >= COMMON * lower
      )
        groups.join(at, next);
    }
  }
  return groups.all().flatMap(group => {
    const members = group.map(at => sorted[at] as Blob);
    const box = surround(members);
    const [width, height] = [box.x1 - box.x0 + 1, box.y1 - box.y0 + 1];
    const letters = members.filter(blob => filled(blob) <= MOST_INK).length;
    return width < SHORTEST * height ? [] : [{ box, isLight: members[0]?.isLight === true, letters }];
  });
}
