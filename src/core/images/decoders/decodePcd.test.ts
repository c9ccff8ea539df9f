import { expect, test } from 'vitest';
import { decodePcd } from './decodePcd';
import { upsample } from './pcdPlanes';

const SECTOR = 2048;

/** Writes codes of any length, the highest bit first. */
class BitWriter {
  at: number;
  constructor(
    readonly bytes: Uint8Array,
    start: number,
  ) {
    this.at = 8 * start;
  }
  write(value: number, length: number) {
    for (let bit = length - 1; bit >= 0; bit--, this.at++)
      if ((value >> bit) & 1) this.bytes[this.at >> 3] = (this.bytes[this.at >> 3] as number) | (128 >> (this.at & 7));
  }
}

/** Differences of -128 to 127, each as a 0 and its eight bits, so that none looks like a mark. */
function writeTable(writer: BitWriter) {
  writer.write(255, 8);
  for (let value = 0; value < 256; value++) {
    writer.write(8, 8);
    writer.write(value << 7, 16);
    writer.write(value, 8);
  }
}

function writeMark(writer: BitWriter, plane: number, row: number) {
  writer.write(0xfffffe, 24);
  writer.write((plane << 14) | (row << 1), 16);
}

/** Any picture: values far apart within each resolution, which the differences can still reach. */
const pattern = (length: number, seed: number) =>
  Uint8Array.from({ length }, (_, index) => (Math.imul(index + seed, 2654435761) >>> 25) + 30);

function writeRows(writer: BitWriter, plane: number, enlarged: Uint8Array, wanted: Uint8Array, width: number) {
  for (let row = 0; row < wanted.length / width; row++) {
    writeMark(writer, plane, plane === 0 ? row : 2 * row);
    for (let at = row * width; at < (row + 1) * width; at++)
      writer.write(((wanted[at] as number) - (enlarged[at] as number)) & 255, 9);
  }
}

/** A grey picture in three resolutions, the last one so many sectors after the end of the second. */
function photo(distance: number) {
  const bytes = new Uint8Array(15_000_000);
  bytes.set(new TextEncoder().encode('PCD_IPI'), SECTOR);
  const lumas = [pattern(768 * 512, 1), pattern(1536 * 1024, 2), pattern(3072 * 2048, 3)] as const;
  for (let group = 0; group < 256; group++) {
    const at = 96 * SECTOR + group * 2304;
    bytes.set(lumas[0].subarray(group * 1536, (group + 1) * 1536), at);
    bytes.fill(150, at + 1536, at + 1920).fill(137, at + 1920, at + 2304);
  }
  const fourBase = new BitWriter(bytes, 388 * SECTOR);
  writeTable(fourBase);
  writeRows(fourBase, 0, upsample(lumas[0], 768, 512), lumas[1], 1536);
  const endSector = Math.floor(fourBase.at / 8 / SECTOR);
  writeMark(fourBase, 0, 1024);

  const sixteenBase = new BitWriter(bytes, (endSector + distance) * SECTOR);
  for (let table = 0; table < 3; table++) writeTable(sixteenBase);
  writeRows(sixteenBase, 0, upsample(lumas[1], 1536, 1024), lumas[2], 3072);
  const colors = 1536 * 1024;
  writeRows(sixteenBase, 2, new Uint8Array(colors).fill(150), new Uint8Array(colors).fill(156), 1536);
  writeRows(sixteenBase, 3, new Uint8Array(colors).fill(137), new Uint8Array(colors).fill(137), 1536);
  writeMark(sixteenBase, 0, 2048);
  return { bytes, lumas, fourBaseEnd: fourBase.at >> 3, sixteenBaseStart: (endSector + distance) * SECTOR };
}

const { bytes, lumas, fourBaseEnd, sixteenBaseStart } = photo(12);

test('each resolution of a photograph comes as it was stored, and damage leaves the one below', () => {
  const reds = (pixels: Uint8Array) => pixels.filter((_, at) => at % 4 === 0);
  const lit = (luma: Uint8Array) => luma.map(value => Math.min(255, Math.round(1.3584 * value)));

  const whole = decodePcd(bytes);
  expect([whole.width, whole.height]).toEqual([3072, 2048]);
  expect(Buffer.compare(reds(whole.pixels), lit(lumas[2]))).toBe(0);
  // The last resolution also corrected the colour: without it blue is missing.
  expect(whole.pixels[2]).toBe(whole.pixels[0]);

  const fourBase = decodePcd(bytes.slice(0, sixteenBaseStart + 3_000_000));
  expect([fourBase.width, fourBase.height]).toEqual([1536, 1024]);
  expect(Buffer.compare(reds(fourBase.pixels), lit(lumas[1]))).toBe(0);

  const base = decodePcd(bytes.slice(0, fourBaseEnd - 1000));
  expect([base.width, base.height]).toEqual([768, 512]);
  expect(Buffer.compare(reds(base.pixels), lit(lumas[0]))).toBe(0);

  expect(() => decodePcd(bytes.subarray(0, 700_000))).toThrow('Photo CD illisible : données incomplètes');
});

test.each([
  [1, 512, 'a quarter turn to the left', 767],
  [2, 768, 'a half turn', 768 * 512 - 1],
  [3, 512, 'a quarter turn to the right', 768 * 511],
])('code %i: %i wide after %s', (code, width, _, first) => {
  const turned = bytes.slice(0, 800_000);
  turned[3586] = code;
  const { pixels, ...size } = decodePcd(turned, 'base');
  expect(size).toEqual({ width, height: 1280 - width });
  expect(pixels[0]).toBe(Math.min(255, Math.round(1.3584 * (lumas[0][first] as number))));
});
