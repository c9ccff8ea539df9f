// The paper on which something stands in an image. It takes the place of a text without a trace.
import { type Point, pointBetween, type Size, vectorBetween } from '../../geometry/geometry';
import { Bits } from '../../images/packing/bits';
import type { UnpackedImage } from '../pictures';
import { coveredRows, type Shape } from './blackenSamples';

/** More of an edge tell no more. */
const MOST_OF_EDGE = 500;

/** Pixels along the edges of a shape: what stands in it begins further inside. */
export function edgePixels(shape: Shape, { width, height }: Size): Point[] {
  const corners = shape.map(([u, v]): Point => [u * width, (1 - v) * height]);
  const into = (value: number, size: number) => Math.min(Math.max(Math.floor(value), 0), size - 1);
  return corners.flatMap((to, at) => {
    const from = corners.at(at - 1) as Point;
    const count = Math.min(MOST_OF_EDGE, Math.ceil(Math.hypot(...vectorBetween(from, to))));
    return Array.from({ length: count }, (_, step): Point => {
      const [x, y] = pointBetween(from, to, step / count);
      return [into(x, width), into(y, height)];
    });
  });
}

/** Of values along the edges: a rule that crosses these doesn't count. */
export const middleOf = (values: readonly number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

function mostFrequent(values: readonly number[]) {
  const counts = new Map<number, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return [...counts].reduce((most, entry) => (entry[1] > most[1] ? entry : most), [0, 0])[0];
}

/** Lets the ground go on in a shape, in place. The values of an image with a palette are names. */
export function groundSamples(image: UnpackedImage, shape: Shape, hasPalette: boolean) {
  const { data, bits, colors, width } = image;
  const rowBits = 8 * Math.ceil((width * bits * colors) / 8);
  const packed = new Bits(data);
  const edges = edgePixels(shape, image);
  const ground = Array.from({ length: colors }, (_, color) => {
    const values = edges.map(([x, y]) => packed.peek(y * rowBits + (x * colors + color) * bits) >>> (16 - bits));
    return hasPalette ? mostFrequent(values) : middleOf(values);
  });
  for (const [row, from, to] of coveredRows(shape, image)) {
    let at = row * rowBits + from * colors * bits;
    for (let pixel = from; pixel < to; pixel++) {
      for (const value of ground) {
        setSample(data, at, bits, value);
        at += bits;
      }
    }
  }
}

function setSample(data: Uint8Array, at: number, bits: number, value: number) {
  const byte = at >>> 3;
  if (bits === 16) {
    data[byte] = value >>> 8;
    data[byte + 1] = value & 0xff;
    return;
  }
  const shift = 8 - bits - (at & 7);
  const mask = ((1 << bits) - 1) << shift;
  data[byte] = ((data[byte] as number) & ~mask) | (value << shift);
}
