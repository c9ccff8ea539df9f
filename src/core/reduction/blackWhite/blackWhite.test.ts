import { zlibSync } from 'fflate';
import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { decodeFax } from '../../images/fax/decodeFax';
import { dictAt, nameAt, numberAt, objectAt, streamAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import type { PDFStream } from '../../pdf/pdflib';
import { streamBytes } from '../../pdf/streams/streamBytes';
import { latin1, toHex } from '../../pdf/strings';
import { BILEVEL_METHODS, type BilevelMethod } from './bilevelMethods';
import { encodeCcittG4, encodeJbig2, encodeRunLength } from './encodeBilevel';
import { recompressBilevel } from './recompressBilevel';

test('the codes are those that readers know', () => {
  const white = new Uint8Array(8).fill(255);
  expect(toHex(encodeCcittG4(white, 8, 8))).toBe('ff001001');
  expect(toHex(encodeJbig2(white, 8, 8))).toBe(
    [
      '0000000030000100000013',
      '00000008000000080000000000000000000000',
      '0000000126000100000016',
      '0000000800000008000000000000000000',
      '01ff001001',
      '0000000231000100000000',
    ].join(''),
  );
  expect(toHex(encodeRunLength(Uint8Array.of(0, 0, 0, 1, 2)))).toBe('fe0001010280');
  expect(toHex(encodeRunLength(new Uint8Array(129)))).toBe('8100000080');
});

/** 30 by 40 pixels: a black frame on white, with something in the bits that no pixel has. */
const samples = Uint8Array.from({ length: 160 }, (_, at) => {
  const [row, byte] = [at >> 2, at & 3];
  if (row === 0 || row === 39) return 0;
  return [127, 255, 255, 0b11111001][byte] as number;
});
const packed = latin1(zlibSync(samples));
/** So long is no data that is made anew. */
const plain = latin1(samples);
const SIZE = '/Width 30/Height 40';
const GRAY = '/BitsPerComponent 1/ColorSpace/DeviceGray';

const pixels = (data: Uint8Array) => data.map((byte, at) => ((at & 3) === 3 ? byte & 0b11111100 : byte));

function decoded(image: PDFStream): Uint8Array {
  const filter = nameAt(image.dict, 'Filter');
  if (filter !== 'CCITTFaxDecode' && filter !== 'JBIG2Decode') return streamBytes(image);
  // The fax data of its one region stands between its headers and the end of the page.
  const data = filter === 'JBIG2Decode' ? image.getContents().slice(59, -11) : image.getContents();
  return decodeFax(data, 'group4', false, 30, 40).map(byte => ~byte);
}

async function recompressed(image: string, method: BilevelMethod) {
  const drawn = { a: '/Resources<</XObject<</I @image>>>>', image: `<</Subtype/Image${image}` };
  const doc = await openPdf(handmade('a', drawn));
  const count = await recompressBilevel(doc, method);
  return { count, image: streamAt(dictAt(doc.getPage(0).node.Resources(), 'XObject'), 'I') as PDFStream };
}

const METHODS = Object.keys(BILEVEL_METHODS).filter(method => method !== 'keep') as BilevelMethod[];

test.each(METHODS)('every pixel stays the same in %s', async method => {
  const { count, image } = await recompressed(`${SIZE}${GRAY}/Decode[1 0]/OC 5>> stream ${plain}`, method);
  expect(count).toBe(1);
  expect(image.getContentsSize()).toBeLessThan(samples.length);
  expect(pixels(decoded(image))).toEqual(pixels(samples));
  expect([objectAt(image.dict, 'Decode')?.toString(), numberAt(image.dict, 'OC')]).toEqual(['[ 1 0 ]', 5]);
});

test.each<[string, string, BilevelMethod, boolean]>([
  ['a stencil', `/ImageMask true${SIZE}>> stream ${plain}`, 'g4', true],
  [
    'two colours of a palette',
    `${SIZE}/BitsPerComponent 1/ColorSpace[/Indexed/DeviceRGB 1<ff0000ffffff>]>> stream ${plain}`,
    'rle',
    true,
  ],
  ['eight colours', `${SIZE}/BitsPerComponent 1/ColorSpace/DeviceRGB>> stream ${plain.repeat(3)}`, 'g4', false],
  ['greys', `${SIZE}/BitsPerComponent 8/ColorSpace/DeviceGray>> stream ${plain.repeat(8)}`, 'g4', false],
  ['letters of a bitmap font', `/Width 30/Height 7${GRAY}>> stream ${plain}`, 'g4', false],
  ['a picture that lacks its end', `${SIZE}${GRAY}>> stream ${plain.slice(1)}`, 'g4', false],
  ['one that is packed that way already', `${SIZE}${GRAY}/Filter/FlateDecode>> stream ${packed}`, 'zip', false],
  ['one that would grow', `${SIZE}${GRAY}/Filter/FlateDecode>> stream ${packed}`, 'jbig2', false],
  ['a fax', `${SIZE}${GRAY}/Filter/CCITTFaxDecode>> stream ${plain}`, 'jbig2', false],
])('%s', async (_, image, method, isSmaller) => {
  expect((await recompressed(image, method)).count).toBe(Number(isSmaller));
});
