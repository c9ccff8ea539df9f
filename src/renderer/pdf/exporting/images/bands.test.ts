import { expect, test } from 'vitest';
import { reasonTooLarge } from './bands';

const a4 = { width: 2480, height: 3508 };
const plan = { width: 19_867, height: 28_084 };
const tiff = { format: 'tiff', dpi: 300, multipage: true, compression: 'none' } as const;

test.each([
  ['all pages together', Array(200).fill(a4), tiff, /2 Go/],
  ['each page in its file', Array(200).fill(a4), { ...tiff, multipage: false }, /^$/],
  ['black and white', Array(200).fill(a4), { ...tiff, colors: 'bw' }, /^$/],
  ['compressed', Array(200).fill(a4), { ...tiff, compression: 'lzw' }, /^$/],
  ['a plan', [plan], { ...tiff, dpi: 600 }, /^$/],
  ['a side that JPEG files do not know', [{ ...plan, height: 70_000 }], { format: 'jpg', dpi: 600 }, /561 ppp/],
] as const)('tells beforehand what is too large: %s', (_name, pages, options, reason) => {
  expect(reasonTooLarge(pages, options)).toMatch(reason);
});
