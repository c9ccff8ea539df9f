import { expect, test } from 'vitest';
import { letters } from '../../../../test/fixtures/letters';
import { latin1Bytes } from '../../pdf/strings';
import { imageKind } from '../imageKind';
import { jpxSize } from '../jpeg2000/jpxSize';
import { decodePcx } from './decodePcx';
import { decodePsd } from './decodePsd';
import { decodeTga } from './decodeTga';
import { decodeWbmp } from './decodeWbmp';

const word = (value: number) => [value & 255, value >> 8];
const long = (value: number) => [value >>> 24, (value >> 16) & 255, (value >> 8) & 255, value & 255];

const [RED, GREEN, BLUE] = [
  [0, 0, 255],
  [0, 255, 0],
  [255, 0, 0],
];
const tga = (type: number, bits: number, descriptor: number, data: number[], map: number[] = []) =>
  new Uint8Array([
    ...[0, map.length ? 1 : 0, type, 0, 0, map.length / 3, 0, 24],
    ...[0, 0, 0, 0, 2, 0, 2, 0, bits, descriptor, ...map, ...data],
  ]);
const four = [RED, GREEN, BLUE, RED].flat() as number[];

test.each([
  ['from the bottom', tga(2, 24, 0, four), 'br rg'],
  ['from the top', tga(2, 24, 32, four), 'rg br'],
  ['from the top right', tga(2, 24, 48, four), 'gr rb'],
  ['a run over the end of a row, then single pixels', tga(10, 24, 32, [0x82, 0, 0, 255, 0, 255, 0, 0]), 'rr rb'],
  ['numbers of a palette', tga(1, 8, 32, [0, 1, 2, 9], four.slice(0, 9)), 'rg bk'],
  ['16 bits', tga(2, 16, 32, [0xff, 0x7f, 0x1f, 0, 0, 0x7c, 0, 0]), 'wb rk'],
  [
    'four bytes of which none is for transparency',
    tga(
      2,
      32,
      32,
      [...Array(4)].flatMap(() => [0, 0, 255, 7]),
    ),
    'rr rr',
  ],
])('TGA: %s', (_, bytes, expected) => expect(letters(decodeTga(bytes))).toBe(expected));

const pcx = (bits: number, planes: number, data: number[], end: number[] = []) => {
  const palette = [0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255];
  const header = [10, 5, 1, bits, 0, 0, 0, 0, ...word(3), ...word(1), 0, 0, 0, 0, ...palette];
  return new Uint8Array([
    ...header,
    ...Array(65 - header.length).fill(0),
    planes,
    ...word(4),
    ...Array(60).fill(0),
    ...data,
    ...end,
  ]);
};
const palette256 = [12, 255, 255, 255, 255, 0, 0, ...Array(762).fill(0)];

test.each([
  ['three planes', pcx(8, 3, [0xc4, 255, 0xc8, 0, 0xc8, 0, 0xc4, 255]), 'rrrr bbbb'],
  ['a palette at the end', pcx(8, 1, [0xc2, 1, 0xc6, 0], palette256), 'rrww wwww'],
  ['a palette in the header', pcx(1, 2, [0x30, 0, 0, 0, 0x50, 0, 0, 0, 0xc8, 0]), 'kgrb kkkk'],
  ['cut off: the rest is black', pcx(8, 3, [0xc4, 255, 0xc4, 255, 0xc4, 255]), 'wwww kkkk'],
])('PCX: %s', (_, bytes, expected) => expect(letters(decodePcx(bytes))).toBe(expected));

test('WBMP: numbers of several bytes, rows of whole ones', () => {
  const { width, height, pixels } = decodeWbmp(new Uint8Array([0, 0, 129, 72, 1, ...Array(24).fill(0), 1]));
  expect([width, height, pixels[4 * 198], pixels[4 * 199]]).toEqual([200, 1, 0, 255]);
});

/** 2 × 2 pixels. */
const psd = (mode: number, channels: number, isPacked: boolean, data: number[], layers: number[] = []) =>
  new Uint8Array([
    ...[0x38, 0x42, 0x50, 0x53, 0, 1, 0, 0, 0, 0, 0, 0, 0, channels, ...long(2), ...long(2), 0, 8, 0, mode],
    ...[...long(0), ...long(0), ...long(layers.length), ...layers, 0, Number(isPacked), ...data],
  ]);
const planes = (...values: number[]) => values.flatMap(value => Array(4).fill(value));
/** A negative number of layers says that the picture is transparent. */
const transparent = [...long(2), 255, 255];

test.each([
  [
    'packed rows',
    psd(3, 3, true, [0, 2, 0, 3, 0, 2, 0, 2, 0, 2, 0, 2, 255, 255, 1, 255, 0, 255, 0, 255, 0, 255, 0, 255, 0]),
    'rr rk',
  ],
  ['inks are inverted', psd(4, 4, false, planes(255, 0, 0, 255)), 'rr rr'],
  ['a stored selection hides nothing', psd(3, 4, false, planes(255, 0, 0, 0)), 'rr rr'],
  [
    'half transparent red, which lies on white',
    psd(3, 4, false, planes(255, 127, 127, 128), transparent),
    '(255,0,0,128)(255,0,0,128) (255,0,0,128)(255,0,0,128)',
  ],
])('PSD: %s', (_, bytes, expected) => expect(letters(decodePsd(bytes))).toBe(expected));

const large = (bytes: Uint8Array, at: number, ...values: number[]) => {
  bytes.set(values, at);
  return bytes;
};

test.each([
  ['TGA', 'données incomplètes', () => decodeTga(tga(2, 24, 0, four.slice(1)))],
  ['TGA', 'données RLE incomplètes', () => decodeTga(tga(10, 24, 0, [0x82, 0, 0, 255]))],
  // 30,000 × 6,000 pixels in a few bytes: no memory may be taken for them.
  ['TGA', 'données RLE incomplètes', () => decodeTga(large(tga(10, 24, 0, four), 12, 0x30, 0x75, 0x70, 0x17))],
  ['PCX', 'données incomplètes', () => decodePcx(large(pcx(8, 1, []), 8, 0x2f, 0x75, 0x6f, 0x17))],
  ['PCX', '4 bits sur 1 plan(s) non pris en charge', () => decodePcx(pcx(4, 1, []))],
  ['WBMP', 'en-tête incomplet', () => decodeWbmp(new Uint8Array([0, 0, 129]))],
  ['WBMP', 'données incomplètes', () => decodeWbmp(new Uint8Array([0, 0, 8, 8, 1]))],
  ['PSD', 'données incomplètes', () => decodePsd(psd(3, 3, false, planes(255, 0)))],
  ['PSD', 'données incomplètes', () => decodePsd(psd(3, 3, true, [0, 9, 0, 3]))],
  ['PSD', 'données incomplètes', () => decodePsd(psd(3, 3, false, []).subarray(0, 30))],
  [
    'PSD',
    'taille 30000 × 30000 refusée',
    () => decodePsd(large(psd(3, 3, false, []), 14, 0, 0, 0x75, 0x30, 0, 0, 0x75, 0x30)),
  ],
  ['JPEG 2000', 'taille introuvable', () => jpxSize(new Uint8Array(100))],
])('%s that can’t be read: %s', (format, why, decode) => expect(decode).toThrow(`${format} illisible : ${why}`));

test('the size of a JPEG 2000 file, and of its data alone', () => {
  const box = new Uint8Array([...Array(44).fill(0), ...latin1Bytes('ihdr'), ...long(3000), ...long(2000), 0, 3]);
  const data = [0xff, 0x4f, 0xff, 0x51, 0, 47, 0, 0, ...long(2010), ...long(3020), ...long(10), ...long(20)];
  expect([jpxSize(box), jpxSize(new Uint8Array(data))]).toEqual(Array(2).fill({ width: 2000, height: 3000 }));
});

test.each([
  ['tga', '\x89PNG\r\n\x1a\n', 'png'],
  ['tga', '\0\0\x02', 'tga'],
  ['bmp', 'BMW, Audi and others', undefined],
  ['txt', '\0\0\x02', undefined],
])('a .%s file is judged by its bytes: %j is %s', (extension, start, kind) =>
  expect(imageKind(latin1Bytes(start.padEnd(30, ' ')), extension)).toBe(kind),
);
