import { boundsOf, type Size } from '../../../geometry/geometry';
import { blackenSamples, type Shape } from '../blackenSamples';
import { edgePixels, middleOf } from '../ground';
import { type Plane, ZIGZAG } from './jpeg';
import { readJpeg } from './readJpeg';
import { writeJpeg } from './writeJpeg';

/**
 * The same JPEG with shapes in which all samples are low or high, or those of the ground around. What lies beside them
 * keeps its very values, except in the blocks at their edges. `transform` is what the PDF says of the colours.
 */
export function blackenJpeg(
  data: Uint8Array,
  shapesIn: (size: Size) => readonly Shape[],
  by: 0 | 1 | 'ground',
  transform?: number,
): Uint8Array {
  const jpeg = readJpeg(data, transform);
  const shapes = shapesIn(jpeg);
  if (shapes.length === 0) return writeJpeg(jpeg);
  for (const [index, plane] of jpeg.planes.entries()) {
    const isDifference = jpeg.isTransformed && (index === 1 || index === 2);
    if (by !== 'ground') blackenPlane(plane, shapes, isDifference ? 128 : by * 255);
    else for (const shape of shapes) blackenPlane(plane, [shape], groundOf(plane, shape), true);
  }
  return writeJpeg(jpeg);
}

function groundOf(plane: Plane, shape: Shape): number {
  const { rowBlocks, blocks, steps } = plane;
  const known = new Map<number, Float64Array>();
  const values = edgePixels(shape, plane).map(([x, y]) => {
    const at = 64 * (Math.floor(y / 8) * rowBlocks + Math.floor(x / 8));
    const samples = known.get(at) ?? samplesOf(blocks.subarray(at, at + 64), steps);
    known.set(at, samples);
    return samples[(y % 8) * 8 + (x % 8)] as number;
  });
  return 128 + middleOf(values);
}

function blackenPlane(plane: Plane, shapes: readonly Shape[], value: number, isGround = false) {
  const { width, height, rowBlocks, blocks, steps } = plane;
  const covered = new Uint8Array(width * height);
  blackenSamples(covered, plane, 8, shapes, 1);
  const black = Math.round(((value - 128) * 8) / (steps[0] as number));
  const [u1, v1, u2, v2] = boundsOf(shapes.flat());
  const firstBlock = (at: number) => Math.max(0, Math.floor(at / 8)) * 8;
  for (let top = firstBlock((1 - v2) * height); top < Math.min(height, (1 - v1) * height); top += 8) {
    for (let left = firstBlock(u1 * width); left < Math.min(width, u2 * width); left += 8) {
      const [right, bottom] = [Math.min(left + 8, width), Math.min(top + 8, height)];
      let count = 0;
      for (let y = top; y < bottom; y++) {
        for (let x = left; x < right; x++) if (covered[y * width + x]) count++;
      }
      if (count === 0) continue;
      const block = blocks.subarray(
        ((top / 8) * rowBlocks + left / 8) * 64,
        ((top / 8) * rowBlocks + left / 8 + 1) * 64,
      );
      if (count === (right - left) * (bottom - top)) {
        block.fill(0);
        block[0] = black;
      } else {
        // What fills up the block at the edge of the image may repeat what is beside it.
        const isCovered = (x: number, y: number) =>
          left + x >= width || top + y >= height || covered[(top + y) * width + left + x] !== 0;
        evenOut(block, steps, isCovered, isGround ? value - 128 : undefined);
      }
    }
  }
}

/** Row by row, 128 less than they are. */
function samplesOf(block: Int16Array, steps: Uint16Array): Float64Array {
  const frequencies = new Float64Array(64);
  for (const [rank, place] of ZIGZAG.entries()) frequencies[place] = (block[rank] as number) * (steps[rank] as number);
  return transform(frequencies, (frequency, sample) => WAVES[frequency * 8 + sample] as number);
}

/**
 * A hard edge would spread over the whole block, and be seen beside the shape: unless the ground goes on there, what is
 * covered gets the average of what is not.
 */
function evenOut(block: Int16Array, steps: Uint16Array, isCovered: (x: number, y: number) => boolean, ground?: number) {
  const samples = samplesOf(block, steps);
  const [covered, open]: [number[], number[]] = [[], []];
  for (let at = 0; at < 64; at++) (isCovered(at % 8, Math.floor(at / 8)) ? covered : open).push(at);
  const average = open.reduce((sum, at) => sum + (samples[at] as number), 0) / open.length;
  for (const at of covered) samples[at] = ground ?? average;
  const changed = transform(samples, (sample, frequency) => WAVES[frequency * 8 + sample] as number);
  for (const [rank, place] of ZIGZAG.entries()) {
    block[rank] = Math.round((changed[place] as number) / (steps[rank] as number));
  }
}

/** By frequency and sample: ISO 10918-1, A.3.3. */
const WAVES = Float64Array.from({ length: 64 }, (_, at) => {
  const [frequency, sample] = [Math.floor(at / 8), at % 8];
  return (frequency ? 0.5 : Math.SQRT1_2 / 2) * Math.cos(((2 * sample + 1) * frequency * Math.PI) / 16);
});

/** Rows, then columns: the factor tells how much of one value goes into another. */
function transform(values: Float64Array, factor: (from: number, to: number) => number): Float64Array {
  const turned = (source: Float64Array) => {
    const result = new Float64Array(64);
    for (let row = 0; row < 8; row++) {
      for (let to = 0; to < 8; to++) {
        let sum = 0;
        for (let from = 0; from < 8; from++) sum += factor(from, to) * (source[row * 8 + from] as number);
        result[to * 8 + row] = sum;
      }
    }
    return result;
  };
  return turned(turned(values));
}
