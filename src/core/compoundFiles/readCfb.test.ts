import { burn, type Entry } from '@kenjiuno/msgreader/lib/Burner';
import { expect, test } from 'vitest';
import { isCfb, readCfb } from './readCfb';

const FOLDER = 1;
const STREAM = 2;
const ROOT = 5;

const stream = (name: string, length: number): Entry => {
  const bytes = Uint8Array.from({ length }, (_, at) => at % 251);
  return { name, type: STREAM, length, binaryProvider: () => bytes };
};
const folder = (name: string, children: number[], type = FOLDER): Entry => ({ name, type, children, length: 0 });

const lengths = (file: Uint8Array) =>
  Object.fromEntries(Array.from(readCfb(file), ([path, bytes]) => [path, bytes.length]));

/** The root is the first entry of the directory, which begins at the first sector. */
const ENTRY = 512;
const changed = (file: Uint8Array, changes: [at: number, value: number][]) => {
  const copy = file.slice();
  for (const [at, value] of changes) new DataView(copy.buffer).setUint32(at, value, true);
  return copy;
};

const sample = burn([
  folder('Root Entry', [1, 2, 3], ROOT),
  stream('short', 4095),
  stream('\x05long', 4096),
  folder('inside', [4]),
  stream('large', 9_000_000),
]);

test('each stream is found by its path, whole, wherever the file lies in memory', () => {
  const memory = new Uint8Array(sample.length + 7);
  memory.set(sample, 7);
  const streams = readCfb(memory.subarray(7));
  expect(Array.from(streams, ([path, { length }]) => [path, length]).sort()).toEqual([
    ['\x05long', 4096],
    ['inside/large', 9_000_000],
    ['short', 4095],
  ]);
  for (const bytes of streams.values()) expect(bytes.every((byte, at) => byte === at % 251)).toBe(true);
});

test('a file that only begins like one, or is cut off, is refused with a sentence', () => {
  expect(isCfb(sample.subarray(0, 511))).toBe(false);
  expect(() => readCfb(sample.subarray(0, 511))).toThrow('pas un fichier Outlook');
  expect(() => readCfb(sample.subarray(0, 100_000))).toThrow('répertoire illisible');
});

test('a small file that promises endless streams takes no more than its size', () => {
  const small = burn([folder('Root Entry', [1, 2], ROOT), stream('aa', 4096), stream('bb', 4096)]);
  const [first, second] = [ENTRY + 128, ENTRY + 256];
  const size = 0xffff_fff0;
  const start = new DataView(small.buffer).getUint32(first + 116, true);
  const table = 512 * (1 + new DataView(small.buffer).getUint32(76, true));
  const endless = changed(small, [
    [first + 120, size],
    [second + 120, size],
    [second + 116, start],
    // The second sector leads back to the first, and the entry to itself.
    [table + 4 * (start + 1), start],
    [first + 68, 1],
    [first + 76, 0],
  ]);
  const read = Object.values(lengths(endless));
  expect(read.reduce((sum, length) => sum + length, 0)).toBeLessThan(small.length);
  expect(read).toContain(1024);
});
