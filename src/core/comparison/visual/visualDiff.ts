import type { Rect, Size } from '../../geometry/geometry';
import type { DiffRules } from './precision';

/** Four bytes for each pixel, rows from the top. */
export interface ComparedImage extends Size {
  data: Uint8ClampedArray;
}

export interface VisualDiff {
  /** What differs, in pixels from the upper left corner, the uppermost first. */
  zones: readonly Rect[];
  /** From 0 to 1, of the page. */
  share: number;
}

/** Compares what both pictures have, from their upper left corners. */
export function visualDiff(a: ComparedImage, b: ComparedImage, rules: DiffRules): VisualDiff {
  const [width, height] = [Math.min(a.width, b.width), Math.min(a.height, b.height)];
  const { cell, tolerance, leastPixels } = rules;
  const [columns, rows] = [Math.ceil(width / cell), Math.ceil(height / cell)];
  const marked =
    leastPixels === undefined
      ? byAverage(a, b, { width, height }, cell, columns, rows, tolerance)
      : byPixels(a, b, { width, height }, cell, columns, rows, tolerance).map(hits => Number(hits >= leastPixels));
  const count = marked.reduce((sum, mark) => sum + mark, 0);
  return {
    zones: zonesOf(marked, columns).map(([left, top, right, bottom]) => [
      left * cell,
      top * cell,
      Math.min(right * cell, width),
      Math.min(bottom * cell, height),
    ]),
    share: marked.length ? count / marked.length : 0,
  };
}

/** Over white. */
const channel = (data: Uint8ClampedArray, at: number, alpha: number) =>
  alpha === 255 ? (data[at] as number) : 255 + (((data[at] as number) - 255) * alpha) / 255;

type Grid = [size: Size, cell: number, columns: number, rows: number, tolerance: number];

/** Calls back for each pixel that is not the same, with the differences of its colours. */
function forEachOther(
  a: ComparedImage,
  b: ComparedImage,
  { width, height }: Size,
  hear: (x: number, y: number, red: number, green: number, blue: number) => void,
) {
  // To ask a picture itself for each pixel would take most of the time.
  const [{ data: dataA, width: widthA }, { data: dataB, width: widthB }] = [a, b];
  const [pixelsA, pixelsB] = [dataA, dataB].map(
    ({ buffer, byteOffset, length }) => new Uint32Array(buffer, byteOffset, length >> 2),
  ) as [Uint32Array, Uint32Array];
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const [i, j] = [y * widthA + x, y * widthB + x];
      // Most pixels are equal.
      if (pixelsA[i] === pixelsB[j]) continue;
      const [alphaA, alphaB] = [dataA[4 * i + 3] as number, dataB[4 * j + 3] as number];
      const difference = (part: number) => channel(dataA, 4 * i + part, alphaA) - channel(dataB, 4 * j + part, alphaB);
      hear(x, y, difference(0), difference(1), difference(2));
    }
  }
}

function byPixels(a: ComparedImage, b: ComparedImage, ...[size, cell, columns, rows, tolerance]: Grid) {
  const hits = new Uint32Array(columns * rows);
  forEachOther(a, b, size, (x, y, red, green, blue) => {
    if (Math.max(Math.abs(red), Math.abs(green), Math.abs(blue)) <= tolerance) return;
    const at = Math.floor(y / cell) * columns + Math.floor(x / cell);
    hits[at] = (hits[at] as number) + 1;
  });
  return hits;
}

function byAverage(a: ComparedImage, b: ComparedImage, ...[size, cell, columns, rows, tolerance]: Grid) {
  const sums = new Float64Array(3 * columns * rows);
  forEachOther(a, b, size, (x, y, ...differences) => {
    const at = 3 * (Math.floor(y / cell) * columns + Math.floor(x / cell));
    for (let part = 0; part < 3; part++) sums[at + part] = (sums[at + part] as number) + (differences[part] as number);
  });
  return Uint32Array.from({ length: columns * rows }, (_, at) => {
    const [column, row] = [at % columns, Math.floor(at / columns)];
    const pixels = Math.min(cell, size.width - column * cell) * Math.min(cell, size.height - row * cell);
    const isOther = [0, 1, 2].some(part => Math.abs(sums[3 * at + part] as number) / pixels > tolerance);
    return Number(isOther);
  });
}

/** The bounds of marked cells that touch each other, be it at a corner. */
function zonesOf(marked: Uint32Array, columns: number): Rect[] {
  const zones: Rect[] = [];
  const left = Uint8Array.from(marked);
  for (let start = 0; start < left.length; start++) {
    if (!left[start]) continue;
    left[start] = 0;
    const waiting = [start];
    let [x1, y1, x2, y2] = [Infinity, Infinity, 0, 0];
    for (let at = waiting.pop(); at !== undefined; at = waiting.pop()) {
      const [column, row] = [at % columns, Math.floor(at / columns)];
      [x1, y1, x2, y2] = [Math.min(x1, column), Math.min(y1, row), Math.max(x2, column + 1), Math.max(y2, row + 1)];
      for (let y = row - 1; y <= row + 1; y++) {
        for (let x = Math.max(0, column - 1); x <= Math.min(columns - 1, column + 1); x++) {
          const next = y * columns + x;
          if (!left[next]) continue;
          left[next] = 0;
          waiting.push(next);
        }
      }
    }
    zones.push([x1, y1, x2, y2]);
  }
  return zones.sort((a, b) => a[1] - b[1] || a[0] - b[0]);
}
