import type { Point, Size } from '../../geometry/geometry';

/** Corners of a convex shape in the unit square in which PDF draws an image, y upwards. */
export type Shape = readonly Point[];

/** What belongs to a pixel's neighbour by less than this is due to rounding. */
const TOLERANCE = 1e-6;

/** Gives every bit of the pixels that a shape touches the same value, in place. The rows are whole bytes. */
export function blackenSamples(
  data: Uint8Array,
  { width, height }: Size,
  pixelBits: number,
  shapes: readonly Shape[],
  bit: 0 | 1,
) {
  const rowBytes = Math.ceil((width * pixelBits) / 8);
  for (const shape of shapes) {
    for (const [row, from, to] of coveredRows(shape, { width, height }))
      fillBits(data, row * rowBytes * 8 + from * pixelBits, row * rowBytes * 8 + to * pixelBits, bit);
  }
}

/** The pixels that a shape touches: a row, with the first one there and the one after the last. */
export function* coveredRows(
  shape: Shape,
  { width, height }: Size,
): Generator<readonly [number, number, number], void> {
  const corners = shape.map(([u, v]): Point => [u * width, (1 - v) * height]);
  const heights = corners.map(([, y]) => y);
  const last = Math.min(height, Math.ceil(Math.max(...heights) - TOLERANCE));
  for (let row = Math.max(0, Math.floor(Math.min(...heights) + TOLERANCE)); row < last; row++) {
    const [left, right] = extentOf(corners, row);
    const [from, to] = [Math.max(0, Math.floor(left + TOLERANCE)), Math.min(width, Math.ceil(right - TOLERANCE))];
    if (from < to) yield [row, from, to];
  }
}

/** How far a shape reaches between the upper and the lower edge of a row. */
function extentOf(corners: readonly Point[], row: number): [number, number] {
  let [left, right] = [Infinity, -Infinity];
  const reach = (x: number) => {
    left = Math.min(left, x);
    right = Math.max(right, x);
  };
  for (const [index, [x1, y1]] of corners.entries()) {
    const [x2, y2] = corners[(index + 1) % corners.length] as Point;
    if (y1 >= row && y1 <= row + 1) reach(x1);
    for (const edge of [row, row + 1]) {
      if (y1 < edge !== y2 < edge) reach(x1 + ((edge - y1) / (y2 - y1)) * (x2 - x1));
    }
  }
  return [left, right];
}

function fillBits(data: Uint8Array, from: number, to: number, bit: 0 | 1) {
  const [first, last] = [from >> 3, to >> 3];
  const head = 0xff >> (from & 7);
  const tail = (0xff00 >> (to & 7)) & 0xff;
  const set = (at: number, mask: number) => {
    if (mask) data[at] = bit ? (data[at] as number) | mask : (data[at] as number) & ~mask;
  };
  if (first === last) return set(first, head & tail);
  set(first, head);
  data.fill(bit ? 0xff : 0, first + 1, last);
  set(last, tail);
}
