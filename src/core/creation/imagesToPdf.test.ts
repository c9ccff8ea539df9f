import { zlibSync } from 'fflate';
import { expect, test } from 'vitest';
import { blackQuarters, photograph } from '../../../test/fixtures/photograph';
import { pdfReaders } from '../../../test/pdfReaders';
import { joinBytes } from '../../shared/joinBytes';
import { encodePng, type PngOptions } from '../images/encodePng';
import { joinPng, uint32 } from '../pdf/joinPng';
import { pngFile } from '../pdf/pngFile';
import { latin1, latin1Bytes } from '../pdf/strings';
import { type ImageSheet, imagesToPdf } from './imagesToPdf';
import type { PreparedImage } from './preparedImage';

/** With one bit for each pixel. */
const blank = (width: number, height: number): PreparedImage => ({
  format: 'gray',
  bitsPerComponent: 1,
  width,
  height,
  bytes: new Uint8Array(Math.ceil(width / 8) * height),
});

test.each<[string, PreparedImage, ImageSheet, string, string]>([
  ['a wide one turns the sheet', blank(1000, 500), 'a4', '841.89 x 595.28', '785.89 0 0 392.945 28 101.1675'],
  ['an upright one fills its width', blank(600, 800), 'a4', '595.28 x 841.89', '539.28 0 0 719.04 28 61.425'],
  ['a square one stays upright', blank(1000, 1000), 'a4', '595.28 x 841.89', '539.28 0 0 539.28 28 151.305'],
  [
    'a scan of the whole sheet keeps its size',
    blank(2480, 3508),
    'a4',
    '595.28 x 841.89',
    '595.1788 0 0 841.89 0.0506 0',
  ],
  ['one on American paper', blank(600, 800), 'letter', '612 x 792', '552 0 0 736 30 28'],
  ['one as large as its page', blank(2480, 3508), 'image', '1190.4 x 1683.84', '1190.4 0 0 1683.84 0 0'],
  [
    'a fax with half as many lines',
    { ...blank(1728, 1145), pixelHeight: 2 },
    ...(['image', '829.44 x 1099.2', '829.44 0 0 1099.2 0 0'] as const),
  ],
  ['one that was taken on its side', { ...blank(800, 600), orientation: 6 }, 'image', '288 x 384', '288 0 0 384 0 0'],
])('of pictures, %s', async (_, image, sheet, page, matrix) => {
  const file = pdfReaders(joinBytes(await imagesToPdf([image], sheet))).everything();
  const box = /MediaBox \[\s+0\s+0\s+(\S+)\s+(\S+)/.exec(file) ?? [];
  expect(`${box[1]} x ${box[2]}`).toBe(page);
  expect(file).toContain(`\n${matrix} cm`);
});

test.each([
  ['one that tells its resolution', 'JFIF\0\x01\x01\x01\x00\x50\x00\x50\0\0', '14.4 x 7.2'],
  ['one with the ratio of its pixels only', 'JFIF\0\x01\x01\x00\x00\x50\x00\x50\0\0', '7.68 x 3.84'],
])('a scan is as large as its paper was: %s', async (_, header, page) => {
  const [start, rest] = [photograph(1).subarray(0, 2), photograph(1).subarray(2)];
  const jpeg = joinBytes([start, latin1Bytes(`\xff\xe0\0\x10${header}`), rest]);
  const file = pdfReaders(joinBytes(await imagesToPdf([{ format: 'jpg', bytes: jpeg }], 'scan'))).everything();
  const box = /MediaBox \[\s+0\s+0\s+(\S+)\s+(\S+)/.exec(file) ?? [];
  expect(`${box[1]} x ${box[2]}`).toBe(page);
});

test.each([
  [1, '16 x 8: x. ..'],
  [2, '16 x 8: .x ..'],
  [3, '16 x 8: .. .x'],
  [4, '16 x 8: .. x.'],
  [5, '8 x 16: x. ..'],
  [6, '8 x 16: .x ..'],
  [7, '8 x 16: .. .x'],
  [8, '8 x 16: .. x.'],
])('a photograph of orientation %i is upright, and its data unchanged', async (orientation, seen) => {
  const bytes = photograph(orientation);
  const parts = await imagesToPdf([{ format: 'jpg', bytes }], 'image');
  expect(parts).toContain(bytes);
  expect(blackQuarters(joinBytes(parts))).toBe(seen);
});

const size = { width: 16, height: 8 };
const isBlack = (at: number) => at < 64 && at % 16 < 8;
const pixels = Uint8Array.from({ length: 4 * 128 }, (_, at) => (at % 4 < 3 && isBlack(at >> 2) ? 0 : 255));
const png = (options: Partial<PngOptions> = {}): PreparedImage => ({
  format: 'png',
  bytes: encodePng(pixels, 16, 8, { mode: 'color', level: 6, filter: 'paeth', interlace: false, ...options }),
});
/** Black where nothing is seen. */
const clear = pngFile(
  16,
  8,
  { bytes: new Uint8Array(128), count: 1 },
  pixels.filter((_, at) => at % 4 === 0).map(value => 255 - value),
);
/** The second colour is black. */
const palette = joinPng({
  IHDR: joinBytes([uint32(16, 8), Uint8Array.of(1, 3, 0, 0, 0)]),
  PLTE: Uint8Array.of(255, 255, 255, 0, 0, 0),
  IDAT: zlibSync(Uint8Array.from({ length: 24 }, (_, at) => (at % 3 === 1 && at < 12 ? 255 : 0))),
});

const profile = `ICC_PROFILE\0\x01\x01\0\0\0\x14${'.'.repeat(12)}GRAY`;
const measured = joinBytes([
  photograph(1).subarray(0, 2),
  latin1Bytes(`\xff\xe2\0${String.fromCharCode(profile.length + 2)}${profile}`),
  photograph(1).subarray(2),
]);

test.each<[string, PreparedImage, string]>([
  ['a JPEG with the colours that it has measured', { format: 'jpg', bytes: measured }, '[/ICCBased'],
  ['a PNG as it is', png(), '/DeviceRGB/BitsPerComponent 8/Filter/FlateDecode/DecodeParms<</Predictor 15'],
  [
    'a black and white PNG as it is',
    png({ mode: 'bw' }),
    '/DeviceGray/BitsPerComponent 1/Filter/FlateDecode/DecodeParms<</Predictor 15',
  ],
  ['a PNG with few colours as it is', { format: 'png', bytes: palette }, '[/Indexed'],
  ['an interlaced PNG', png({ interlace: true }), '/DeviceRGB'],
  ['a PNG that is clear in places', { format: 'png', bytes: clear }, '/SMask'],
  [
    'black and white pixels with one bit for each',
    { format: 'rgba', ...size, bytes: pixels },
    '/DeviceGray/BitsPerComponent 1',
  ],
])('a page holds %s', async (_, image, entries) => {
  const pdf = joinBytes(await imagesToPdf([image], 'image'));
  expect(latin1(pdf).replace(/ (?=[/<[])/g, '')).toContain(entries);
  expect(blackQuarters(pdf)).toBe('16 x 8: x. ..');
});

test('a PNG that is cut off is refused with a sentence', async () => {
  const { bytes } = png();
  await expect(imagesToPdf([{ format: 'png', bytes: bytes.subarray(0, -20) }])).rejects.toThrow(
    'PNG illisible : données incomplètes',
  );
});
