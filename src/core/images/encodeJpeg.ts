import { clamp } from '../../shared/clamp';
import { joinBytes } from '../../shared/joinBytes';
import { latin1Bytes } from '../pdf/strings';
import { JPEG_CODES, ZIGZAG } from './jpegCodes';
import type { PictureBand } from './pictureBand';

// JPEG files (ITU T.81) of pictures that are too large for the encoder of a browser. Rows of blocks are coded each by
// itself, so that those of one picture can be made in any order.

const SIDE = 8;

/** Of brightness and of colours, as the standard proposes them (annex K). */
const STEPS = {
  light: [
    16, 11, 10, 16, 24, 40, 51, 61, 12, 12, 14, 19, 26, 58, 60, 55, 14, 13, 16, 24, 40, 57, 69, 56, 14, 17, 22, 29, 51,
    87, 80, 62, 18, 22, 37, 56, 68, 109, 103, 77, 24, 35, 55, 64, 81, 104, 113, 92, 49, 64, 78, 87, 103, 121, 120, 101,
    72, 92, 95, 98, 112, 100, 103, 99,
  ],
  color: [
    17,
    18,
    24,
    47,
    99,
    99,
    99,
    99,
    18,
    21,
    26,
    66,
    99,
    99,
    99,
    99,
    24,
    26,
    56,
    99,
    99,
    99,
    99,
    99,
    47,
    66,
    99,
    99,
    ...new Array<number>(36).fill(99),
  ],
};

/** `quality` goes up to 1, as that of a browser does. */
function stepsFor(quality: number) {
  const percent = clamp(Math.round(100 * quality), 1, 100);
  const scale = percent < 50 ? 5000 / percent : 200 - 2 * percent;
  const scaled = (steps: readonly number[]) =>
    Uint8Array.from(steps, step => clamp(Math.floor((step * scale + 50) / 100), 1, 255));
  return { light: scaled(STEPS.light), color: scaled(STEPS.color) };
}

/** What stands before the rows. */
export function jpegHead(width: number, height: number, quality: number) {
  const { light, color } = stepsFor(quality);
  const inOrder = (steps: Uint8Array) => ZIGZAG.map(at => steps[at] as number);
  const { differences, values } = JPEG_CODES;
  return joinBytes([
    new Uint8Array([0xff, 0xd8]),
    segment(0xe0, [...latin1Bytes('JFIF\0'), 1, 1, 0, 0, 1, 0, 1, 0, 0]),
    segment(0xdb, [0, ...inOrder(light), 1, ...inOrder(color)]),
    segment(0xc0, [8, height >> 8, height & 255, width >> 8, width & 255, 3, 1, 0x11, 0, 2, 0x11, 1, 3, 0x11, 1]),
    segment(0xc4, [0, ...differences.counts, ...differences.symbols, 0x10, ...values.counts, ...values.symbols]),
    segment(0xdd, [Math.ceil(width / SIDE) >> 8, Math.ceil(width / SIDE) & 255]),
    segment(0xda, [3, 1, 0, 2, 0, 3, 0, 0, 63, 0]),
  ]);
}

export const JPEG_END = new Uint8Array([0xff, 0xd9]);

function segment(marker: number, content: number[]) {
  const length = 2 + content.length;
  return new Uint8Array([0xff, marker, length >> 8, length & 255, ...content]);
}

/** Of opaque pixels. The band begins at a multiple of 8 rows. */
export function codeJpegRows({ rgba, width, top, rows }: PictureBand, quality: number): Uint8Array<ArrayBuffer> {
  const steps = stepsFor(quality);
  const divisors = { light: divisorsOf(steps.light), color: divisorsOf(steps.color) };
  const colors = new Uint32Array(rgba.buffer, rgba.byteOffset, width * rows);
  const out = createBits(rgba.length / 40);
  const [light, blue, red] = [new Float32Array(64), new Float32Array(64), new Float32Array(64)];
  const before = new Int32Array(3);

  for (let row = 0; row < rows; row += SIDE) {
    const index = (top + row) / SIDE;
    if (index > 0) out.restart(index - 1);
    before.fill(0);
    for (let column = 0; column < width; column += SIDE) {
      const first = colors[row * width + column] as number;
      let isEven = true;
      for (let at = 0; at < 64; at++) {
        // What is beyond the edge is like the last pixel before it.
        const y = Math.min(row + (at >> 3), rows - 1);
        const x = Math.min(column + (at & 7), width - 1);
        const color = colors[y * width + x] as number;
        if (color !== first) isEven = false;
        const [r, g, b] = [color & 255, (color >> 8) & 255, (color >> 16) & 255];
        light[at] = 0.299 * r + 0.587 * g + 0.114 * b - 128;
        blue[at] = -0.168736 * r - 0.331264 * g + 0.5 * b;
        red[at] = 0.5 * r - 0.418688 * g - 0.081312 * b;
      }
      before[0] = codeBlock(out, light, divisors.light, before[0] as number, isEven);
      before[1] = codeBlock(out, blue, divisors.color, before[1] as number, isEven);
      before[2] = codeBlock(out, red, divisors.color, before[2] as number, isEven);
    }
  }
  return out.finish();
}

type Bits = ReturnType<typeof createBits>;

/** Answers its mean, of which the next block tells the difference. */
function codeBlock(out: Bits, block: Float32Array, divisors: Float32Array, before: number, isEven: boolean) {
  if (isEven) {
    const mean = Math.round(64 * (block[0] as number) * (divisors[0] as number));
    out.difference(mean - before);
    out.value(0);
    return mean;
  }
  for (let row = 0; row < 64; row += 8) transform(block, row, 1);
  for (let column = 0; column < 8; column++) transform(block, column, 8);
  const mean = Math.round((block[0] as number) * (divisors[0] as number));
  out.difference(mean - before);
  let zeros = 0;
  for (let index = 1; index < 64; index++) {
    const at = ZIGZAG[index] as number;
    // Longer ones have no code.
    const value = clamp(Math.round((block[at] as number) * (divisors[at] as number)), -1023, 1023);
    if (value === 0) {
      zeros++;
      continue;
    }
    for (; zeros > 15; zeros -= 16) out.value(0xf0);
    out.value(zeros << 4, value);
    zeros = 0;
  }
  if (zeros > 0) out.value(0);
  return mean;
}

/** The cosine transform of 8 numbers (Arai, Agui and Nakajima). Its results are too large by `GROWTH`. */
function transform(block: Float32Array, at: number, step: number) {
  const [a, b, c, d] = [at, at + step, at + 2 * step, at + 3 * step];
  const [e, f, g, h] = [at + 4 * step, at + 5 * step, at + 6 * step, at + 7 * step];
  const sum0 = (block[a] as number) + (block[h] as number);
  const sum1 = (block[b] as number) + (block[g] as number);
  const sum2 = (block[c] as number) + (block[f] as number);
  const sum3 = (block[d] as number) + (block[e] as number);
  const less0 = (block[a] as number) - (block[h] as number);
  const less1 = (block[b] as number) - (block[g] as number);
  const less2 = (block[c] as number) - (block[f] as number);
  const less3 = (block[d] as number) - (block[e] as number);

  block[a] = sum0 + sum3 + sum1 + sum2;
  block[e] = sum0 + sum3 - sum1 - sum2;
  const even = (sum1 - sum2 + sum0 - sum3) * Math.SQRT1_2;
  block[c] = sum0 - sum3 + even;
  block[g] = sum0 - sum3 - even;

  const [odd0, odd1, odd2] = [less3 + less2, less2 + less1, less1 + less0];
  const turn = (odd0 - odd2) * 0.382683433;
  const low = 0.5411961 * odd0 + turn;
  const high = 1.306562965 * odd2 + turn;
  const [more, less] = [less0 + odd1 * Math.SQRT1_2, less0 - odd1 * Math.SQRT1_2];
  block[f] = less + low;
  block[d] = less - low;
  block[b] = more + high;
  block[h] = more - high;
}

const GROWTH = [1, 1.387039845, 1.306562965, 1.175875602, 1, 0.785694958, 0.5411961, 0.275899379];
const divisorsOf = (steps: Uint8Array) =>
  Float32Array.from(steps, (step, at) => 1 / (8 * step * (GROWTH[at >> 3] as number) * (GROWTH[at & 7] as number)));

function createBits(expected: number) {
  const { differences, values } = JPEG_CODES;
  let bytes = new Uint8Array(Math.max(1024, Math.ceil(expected)));
  let [length, held, bits] = [0, 0, 0];

  function put(byte: number) {
    if (length === bytes.length) {
      const longer = new Uint8Array(2 * length);
      longer.set(bytes);
      bytes = longer;
    }
    bytes[length++] = byte;
  }
  function write(value: number, count: number) {
    held = (held << count) | value;
    bits += count;
    while (bits >= 8) {
      bits -= 8;
      const byte = (held >> bits) & 255;
      put(byte);
      // Or it would begin a marker.
      if (byte === 255) put(0);
    }
    held &= (1 << bits) - 1;
  }
  /** First how many bits the number has; a negative one is written as what it lacks. */
  function writeNumber({ codes, lengths }: typeof values, symbol: number, number: number) {
    const size = 32 - Math.clz32(Math.abs(number));
    write(codes[symbol + size] as number, lengths[symbol + size] as number);
    if (size) write(number < 0 ? number + (1 << size) - 1 : number, size);
  }
  /** With ones up to a whole byte. */
  const fill = () => bits && write((1 << (8 - bits)) - 1, 8 - bits);

  return {
    difference: (number: number) => writeNumber(differences, 0, number),
    value: (symbol: number, number = 0) => writeNumber(values, symbol, number),
    restart(index: number) {
      fill();
      put(0xff);
      put(0xd0 + (index & 7));
    },
    finish() {
      fill();
      return bytes.slice(0, length);
    },
  };
}
