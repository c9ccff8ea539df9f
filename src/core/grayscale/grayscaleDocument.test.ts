import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, widget } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import type { AddedShape } from '../addedObjects/addedObject';
import { openPdf } from '../pdf/openPdf';
import { savePdf } from '../pdf/savePdf';
import type { ImageCodec } from '../pictures/imageCodec';
import type { RasterImage } from '../pictures/rasterImage';
import { grayContent } from './grayContent';
import { grayscaleDocument } from './grayscaleDocument';

const latin1 = (text: string) => Uint8Array.from(Buffer.from(text, 'latin1'));

test.each([
  ['1 0 0 rg', '0.299 g'],
  ['0 0 0 1 k 0 0 0 0 K', '0 g 1 G'],
  ['1 0 0 0 k', '0.7 g'],
  ['/DeviceRGB cs 0.2 0.4 0.6 sc', '/DeviceGray cs 0.363 sc'],
  // The space is that from before.
  ['/DeviceRGB cs q /DeviceGray cs Q 1 0 0 sc', '/DeviceGray cs q /DeviceGray cs Q 0.299 sc'],
  ['1 0 0 rg q 0 g Q 0 1 0 sc', '0.299 g q 0 g Q 0.587 sc'],
  ['/P0 scn 0.5 g (1 0 0 rg) Tj', null],
  ['1 0 rg', null],
])('%s becomes %s', (before, after) => {
  const gray = grayContent(latin1(before), undefined);
  expect(gray && Buffer.from(gray).toString()).toBe(after);
});

const JPEG = // 32 × 16 pixels, with fewer samples for the colours
  '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAA0JCgsKCA0LCgsODg0PEyAVExISEyccHhcgLikxMC4pLSwzOko+MzZGNywtQFdBRkxOUlNSMj5aYVpQYEpRUk//2wBDAQ4ODhMREyYVFSZPNS01T09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT0//wAARCAAQACADASIAAhEBAxEB/8QAFgABAQEAAAAAAAAAAAAAAAAAAAQG/8QAFhABAQEAAAAAAAAAAAAAAAAAABNh/8QAFQEBAQAAAAAAAAAAAAAAAAAAAAX/xAAWEQADAAAAAAAAAAAAAAAAAAAAFWH/2gAMAwEAAhEDEQA/AMxbS2oLFlhDC+6pfbS2oLFhDA6p/9k=';

const noCodec = {
  encodeJpeg: (_: RasterImage) => Promise.reject(new Error('no browser here')),
} as unknown as ImageCodec;

async function grayed(pdf: Uint8Array) {
  const doc = await openPdf(pdf);
  const report = await grayscaleDocument(doc, noCodec);
  return { report, bytes: await savePdf(doc) };
}

const image = (entries: string, hex: string) =>
  `<</Subtype/Image/Width 2/Height 1/BitsPerComponent 8/Filter/ASCIIHexDecode${entries}>> stream ${hex}>`;

/** Each is drawn once, in a square of its own. */
const IMAGES: Record<string, string> = {
  plain: image('/ColorSpace/DeviceRGB', 'ff8000 0040ff'),
  inverted: image('/ColorSpace/DeviceRGB/Decode[1 0 1 0 1 0]', 'ff8000 0040ff'),
  inks: image('/ColorSpace/DeviceCMYK', '80402000 20100800'),
  fine: image('/ColorSpace/DeviceRGB/BitsPerComponent 16', 'ffff80000000 00004000ffff').replace(
    '/BitsPerComponent 8',
    '',
  ),
  coarse: image('/ColorSpace/DeviceRGB/BitsPerComponent 1', 'a0').replace('/BitsPerComponent 8', ''),
  // Of two colours with the same grey, one is not shown.
  holed: image('/ColorSpace/DeviceRGB/Mask[255 255 0 0 0 0]', 'ff0000 008200'),
  faded: image('/ColorSpace/DeviceRGB/SMask @veil', 'ff8000 0040ff'),
  palette: image('/ColorSpace[/Indexed/DeviceRGB 1<ff00000000ff>]', '00 01'),
  photo: `<</Subtype/Image/Width 32/Height 16/BitsPerComponent 8/ColorSpace/DeviceRGB/Filter[/ASCIIHexDecode/DCTDecode]>> stream ${Buffer.from(JPEG, 'base64').toString('hex')}>`,
};
const names = Object.keys(IMAGES);

test('all that a page shows is as light as before, and has no colour left', async () => {
  const pdf = handmade('A', {
    ...IMAGES,
    veil: image('/ColorSpace/DeviceGray', 'ff 40'),
    resources: `<</Font<</F @font/T @glyphs>>/ColorSpace<</CS0[/ICCBased @profile]/Tile[/Pattern/DeviceRGB]>>/Pattern<</P @tile>>
      /XObject<</Form @form ${names.map(name => `/${name} @${name}`).join(' ')}>>>>`,
    profile: '<</N 3/Alternate/DeviceRGB>> stream ',
    // It finds the colour space in the resources of its page.
    form: '<</Subtype/Form/BBox[0 0 40 40]>> stream /CS0 cs 0 0.6 0.2 sc 0 0 40 40 re f',
    tile: '<</PatternType 1/PaintType 2/TilingType 1/BBox[0 0 5 5]/XStep 10/YStep 10/Resources<<>>>> stream 0 0 5 5 re f',
    glyphs:
      '<</Type/Font/Subtype/Type3/FontBBox[0 0 1 1]/FontMatrix[1 0 0 1 0 0]/FirstChar 65/LastChar 65/Widths[1]/Encoding<</Differences[65/a]>>/CharProcs<</a @glyph>>/Resources<<>>>>',
    glyph: '<<>> stream 1 0 d0 0.2 0.2 1 rg 0 0 1 1 re f',
    A: '/Annots[@field]/Thumb @thumbnail',
    // It needs no subtype.
    thumbnail: image('/ColorSpace/DeviceRGB', 'ff8000 0040ff').replace('/Subtype/Image', ''),
    Atext: '[@first @second]',
    // The operation goes on in the next stream.
    first: '<<>> stream 0.9 0.2',
    second: `<<>> stream 0.1 rg 0 0 40 40 re f q 1 0 0 1 50 0 cm /Form Do Q
      /Tile cs 0.8 0 0.8 /P scn 100 0 40 40 re f BT /T 40 Tf 150 0 Td (A) Tj ET
      ${names.map((name, index) => `q 40 0 0 40 ${(index % 6) * 50} ${50 + 50 * Math.floor(index / 6)} cm /${name} Do Q`).join('\n')}`,
    field: widget('/FT/Tx/T(ville)/DA(/F 12 Tf 1 0 0 rg)/MK<</BG[1 1 0]>>'),
  });
  const { report, bytes } = await grayed(pdf);
  expect(report).toEqual({ contents: 3, images: names.length + 1, skipped: 0, keepsColors: false });
  expect([pdfReaders(pdf).mostColor() > 200, pdfReaders(bytes).mostColor()]).toEqual([true, 0]);

  const [before, after] = [pdfReaders(pdf).picture(1).greys, pdfReaders(bytes).picture(1).greys];
  const differences = before.map((gray, at) => Math.abs(gray - (after[at] ?? 0)));
  expect(differences.filter(difference => difference > 12).length).toBeLessThan(before.length / 1000);
  const everything = pdfReaders(bytes).everything();
  expect(everything).toMatch(/\/BG \[\s*0.88[56]/);
  expect(everything).toContain('/DA (/F 12 Tf 0.299 g)');
});

test('what can’t become grey is told, and stays as it was', async () => {
  const ink = '[/Separation/Bleu/DeviceRGB<</FunctionType 2/Domain[0 1]/C0[1 1 1]/C1[0 0 1]/N 1>>]';
  const pdf = handmade('A', {
    damaged: image('/ColorSpace/DeviceRGB', 'ff'),
    inked: image(`/ColorSpace${ink}`, 'ff 80'),
    black: image(`/ColorSpace${ink.replace('Bleu', 'Black')}`, 'ff 80'),
    resources: `<</Font<</F @font>>/ColorSpace<</Ink ${ink}>>/XObject<</D @damaged/I @inked/B @black>>>>`,
    Atext: '<<>> stream /Ink cs 1 scn 0 0 9 9 re f /D Do /I Do /B Do',
  });
  const { report, bytes } = await grayed(pdf);
  expect(report).toEqual({ contents: 0, images: 0, skipped: 2, keepsColors: true });
  expect(pdfReaders(bytes).mostColor()).toBe(pdfReaders(pdf).mostColor());
});

test('what the editor has added is content from then on, or it would be drawn anew in its colours', async () => {
  const frame: AddedShape = {
    id: 'frame',
    kind: 'shape',
    shape: 'rectangle',
    width: 0.01,
    fill: [1, 0, 0],
    rect: [36, 48, 84, 72],
    rotation: 0,
    opacity: 1,
  };
  const first = await opened(handmade('A'));
  const saved = await first.save([first.page(0, { objects: [frame] })], {}, { isGray: true, codec: noCodec });
  expect([saved.mostColor(), saved.grayed?.keepsColors]).toEqual([0, false]);
  const again = await opened(saved.bytes);
  expect(again.page(0).objects).toEqual([]);
});
