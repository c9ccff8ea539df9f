import { expect, test, vi } from 'vitest';
import { imageFilesToPdf } from './images';
import { postscriptPdf } from './postscript';

vi.mock('./images', () => ({ imageFilesToPdf: vi.fn(async () => new Uint8Array([1])) }));

/** As DOS programs write it: a header of 30 bytes, the PostScript, then a preview. */
function epsWithPreview(length = 4) {
  const bytes = new Uint8Array(40);
  const header = new DataView(bytes.buffer);
  header.setUint32(0, 0xc5d0d3c6);
  for (const [place, value] of [
    [4, 32],
    [8, 4],
    [20, 36],
    [24, length],
  ] as const)
    header.setUint32(place, value, true);
  bytes.set([7, 8, 9, 10], 36);
  return bytes;
}
const without = { postscriptToPdf: () => Promise.reject(new Error('Error: NOGS')) };

test('without an interpreter the preview of an EPS file becomes the page', async () => {
  expect(await postscriptPdf(without, { name: 'logo.EPS', bytes: epsWithPreview() })).toEqual(new Uint8Array([1]));
  const [files, sheet] = vi.mocked(imageFilesToPdf).mock.lastCall ?? [];
  expect([files?.[0]?.bytes, sheet]).toEqual([new Uint8Array([7, 8, 9, 10]), 'image']);
});

test.each([
  ['a file without a preview', 'logo.eps', new Uint8Array(40)],
  ['a preview that is cut off', 'logo.eps', epsWithPreview(5)],
  ['PostScript', 'page.ps', epsWithPreview()],
])('for %s the user reads what to install', async (_case, name, bytes) => {
  await expect(postscriptPdf(without, { name, bytes })).rejects.toThrow(`« ${name} », installez`);
});
