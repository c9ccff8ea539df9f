import { expect, test } from 'vitest';
import { isCfb, readCfb } from './readCfb';
import { writeCfb } from './writeCfb';

const counted = (length: number) => Uint8Array.from({ length }, (_, at) => at % 251);
const fileOf = (lengths: Record<string, number>) =>
  writeCfb(new Map(Object.entries(lengths).map(([path, length]) => [path, counted(length)])));

// The largest needs more sectors for the table than the header names.
const LENGTHS = { none: 0, short: 4095, '\x05long': 4096, 'inside/further/large': 9_000_000, 'inside/Small': 1 };
const sample = fileOf(LENGTHS);

test('each stream is found by its path, whole, wherever the file lies in memory', () => {
  const memory = new Uint8Array(sample.length + 7);
  memory.set(sample, 7);
  const streams = readCfb(memory.subarray(7));
  expect(Object.fromEntries(Array.from(streams, ([path, { length }]) => [path, length]))).toEqual(LENGTHS);
  for (const bytes of streams.values()) expect(bytes.every((byte, at) => byte === at % 251)).toBe(true);
});

test('capitals make no other name', () => {
  const streams = readCfb(fileOf({ 'FOLDER/ENCRYPTEDPACKAGE': 7 }));
  expect([streams.has('folder/EncryptedPackage'), streams.get('Folder/EncryptedPackage')?.length]).toEqual([true, 7]);
  expect([...streams.keys()]).toEqual(['FOLDER/ENCRYPTEDPACKAGE']);
});

test('a file that only begins like one, or is cut off, is refused with a sentence', () => {
  expect(isCfb(sample.subarray(0, 511))).toBe(false);
  expect(() => readCfb(sample.subarray(0, 511))).toThrow('pas un fichier Outlook');
  expect(() => readCfb(sample.subarray(0, 100_000))).toThrow('répertoire illisible');
});

test('a small file that promises endless streams takes no more than its size', () => {
  const small = fileOf({ aa: 4096, bb: 4096 });
  const view = new DataView(small.buffer);
  // The entries of the directory follow each other, the root first.
  const directory = 512 * (1 + view.getUint32(48, true));
  const [first, second] = [directory + 128, directory + 256];
  const size = 0xffff_fff0;
  const start = view.getUint32(first + 116, true);
  const table = 512 * (1 + view.getUint32(76, true));
  for (const [at, value] of [
    [first + 120, size],
    [second + 120, size],
    [second + 116, start],
    // The second sector leads back to the first, and the entry to itself.
    [table + 4 * (start + 1), start],
    [first + 68, 1],
    [first + 76, 0],
  ] as const) {
    view.setUint32(at, value, true);
  }
  const lengths = Array.from(readCfb(small).values(), ({ length }) => length);
  expect(lengths.reduce((sum, length) => sum + length, 0)).toBe(1024);
});
