import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { openPdf } from '../../../pdf/openPdf';
import { savePdf } from '../../../pdf/savePdf';
import type { Pictures } from '../../../redaction/pictures';
import { restrictToPdfA1 } from './restrictToPdfA1';

const pictureOf = (file: Uint8Array) => pdfReaders(file).picture(1).greys;
/** The part of the pixels that have become much lighter or darker. */
const changedPart = (before: Uint8Array, after: Uint8Array) =>
  before.filter((grey, at) => Math.abs(grey - (after[at] as number)) > 40).length / before.length;

/** One file for each page. */
const differ: Pictures['differ'] = async (before, after) => [
  changedPart(pictureOf(Buffer.concat(before)), pictureOf(Buffer.concat(after))) > 0.005,
];

async function opaque(pdf: Uint8Array, tools: Partial<Pictures> = { differ }) {
  const doc = await openPdf(pdf);
  const report = await restrictToPdfA1(doc, { pictures: tools as Pictures });
  const readers = pdfReaders(await savePdf(doc));
  const [before, after] = [pictureOf(pdf), readers.picture(1).greys];
  return { report, readers, before, after, changed: changedPart(before, after) };
}

const marker = (look: string) =>
  `<</Type/Annot/Subtype/Highlight/F 4/CA 0.5/C[1 1 0]/Rect[10 140 290 175]/QuadPoints[10 175 290 175 10 140 290 140]${look}>>`;
const TRANSPARENT = {
  resources: `<</Font<</F @font>>/ExtGState<</Half<</ca 0.3/CA 0.3>>>>/XObject<</Logo @logo/Mark @mark>>>>`,
  // It is drawn half transparent as a whole, and has words that lie over the page's.
  mark: '<</Subtype/Form/BBox[0 0 300 200]/Group<</S/Transparency>>/Resources<</Font<</G @font>>>>>> stream 1 0 0 rg BT /G 70 Tf 10 120 Td (AAA) Tj ET',
  logo: '<</Subtype/Image/Width 2/Height 1/BitsPerComponent 8/ColorSpace/DeviceRGB/SMask @mask/Filter/ASCIIHexDecode>> stream 0000ff0000ff>',
  mask: '<</Subtype/Image/Width 2/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray/Filter/ASCIIHexDecode>> stream 00ff>',
};

test('what shines through a page is opaque and covers no word', async () => {
  const pdf = handmade('Mairie', {
    ...TRANSPARENT,
    Mairie: '/Annots[@marker]',
    marker: marker('/AP<</N @yellow>>'),
    yellow:
      '<</Subtype/Form/BBox[10 140 290 175]/Resources<</ExtGState<</S<</BM/Multiply/ca 0.5>>>>>>>> stream /S gs 1 1 0 rg 10 140 280 35 re f',
    Mairietext: `<<>> stream 1 g 0 0 300 200 re f 0 g BT /F 20 Tf 20 150 Td (Mairie) Tj ET
      q /Half gs /Mark Do Q q 80 0 0 40 20 130 cm /Logo Do Q
      0.2 0 0.4 rg 240 20 m 200 20 l 200 80 l 280 80 l 280 20 l h f /Half gs 1 g 210 30 20 20 re f`,
  });
  const { report, readers, before, after, changed } = await opaque(pdf);
  expect(report.changedPages).toEqual([]);
  const file = readers.everything();
  expect(file).not.toMatch(/\/SMask|\/BM \/Multiply|\/Transparency|\/(ca|CA) 0?\.\d/);
  expect(file).toMatch(/\/Subtype \/Highlight/);

  // On dark ground what is white and half transparent is a lighter purple, as before. The box begins in the middle of a side.
  expect(changed).toBeLessThan(0.005);
  const covered = before.filter((grey, at) => grey < 60 && (after[at] as number) > 120).length;
  expect(covered).toBe(0);
});

const MASKS = {
  'a picture': { content: 'q 200 0 0 100 20 20 cm /Picture Do Q', decode: '' },
  'a negative around which all is seen': {
    content: 'q 100 0 0 50 20 20 cm /Picture Do Q',
    decode: '/Decode[1 0]',
    backdrop: 1,
  },
  letters: { content: '1 g BT /F 90 Tf 30 40 Td (Ville) Tj ET', decode: '' },
};

test.each(Object.entries(MASKS))('what a soft mask lets be seen is drawn itself: %s', async (_name, mask) => {
  const { content, decode, backdrop } = { backdrop: 0, ...mask };
  const pdf = handmade('A', {
    resources: `<</Font<</F @font>>/ExtGState<</Masked<</SMask<</S/Luminosity/G @group/BC[${backdrop}]>>>>>>>>`,
    group: `<</Subtype/Form/BBox[0 0 300 200]/Group<</S/Transparency/CS/DeviceGray>>/Resources<</Font<</F @font>>/XObject<</Picture @picture>>>>>> stream ${content}`,
    picture: `<</Subtype/Image/Width 4/Height 2/BitsPerComponent 8/ColorSpace/DeviceGray${decode}/Filter/ASCIIHexDecode>> stream 00ff00800000ffff>`,
    Atext: '<<>> stream 0.9 1 0.9 rg 0 0 300 200 re f q /Masked gs 0.2 0 0.4 rg 10 10 220 120 re f Q',
  });
  const { before, changed } = await opaque(pdf);
  expect(before.filter(grey => grey < 80).length).toBeGreaterThan(500);
  expect(changed).toBeLessThan(0.005);
});

const SHADES = '00000000003060300060a0600030603000000000>';
const image = (entries: string, data: string) =>
  `<</Subtype/Image/BitsPerComponent 8/Filter/ASCIIHexDecode${entries}>> stream ${data}`;

test.each([
  [
    'one black pixel behind a mask',
    image('/Width 1/Height 1/ColorSpace/DeviceRGB/SMask @shades', '000000>'),
    '/Shadow',
  ],
  [
    'pixels of a palette',
    image('/Width 2/Height 1/ColorSpace[/Indexed/DeviceRGB 1<ffffff000000>]/SMask @shades', '0101>'),
    '/Shadow',
  ],
  ['a picture cut out by a mask', image('/Width 1/Height 1/ColorSpace/DeviceGray', '55>'), '/Round gs /Shadow'],
])('a shadow hides no word and keeps its shape: %s', async (_name, shadow, drawn) => {
  const pdf = handmade('A', {
    resources:
      '<</Font<</F @font>>/XObject<</Shadow @shadow>>/ExtGState<</Round<</SMask<</S/Luminosity/G @group>>>>>>>>',
    group:
      '<</Subtype/Form/BBox[0 0 300 200]/Group<</S/Transparency/CS/DeviceGray>>>> stream 1 g 200 100 m 250 50 l 280 90 l f',
    shadow,
    shades: image('/Width 4/Height 5/ColorSpace/DeviceGray', SHADES),
    // Many programs draw a sheet of paper first, by its four sides.
    Atext: `<<>> stream 1 g 0 0 m 300 0 l 300 200 l 0 200 l h f 0 g BT /F 20 Tf 20 150 Td (Mairie) Tj ET
      q ${drawn.replace('/Shadow', '270 0 0 150 15 40 cm /Shadow')} Do Q`,
  });
  const { report, before, changed } = await opaque(pdf);
  expect(before.filter(grey => grey < 220).length).toBeGreaterThan(before.length / 100);
  expect(changed).toBeLessThan(0.005);
  expect(report.changedPages).toEqual([]);
});

test('a page that nobody can draw is told, and one without anything transparent is not even tried', async () => {
  const pdf = handmade('A B', {
    // Both have it, and one uses it.
    resources: '<</ExtGState<</Half<</ca 0.3>>>>>>',
    Btext: '<<>> stream /Half gs 1 0 0 rg 0 0 99 99 re f',
  });
  const fails = vi.fn(() => Promise.reject(new Error('no engine')));
  expect((await opaque(pdf, { differ: fails })).report.changedPages).toEqual([2]);
  expect(fails).toHaveBeenCalledExactlyOnceWith(expect.anything(), expect.anything(), 1);
  const plain = await opaque(handmade('A'), { differ: fails });
  expect([plain.report.changedPages, fails.mock.calls.length]).toEqual([[], 1]);
});

test('what comes to lie under a picture is told, and hidden layers stay hidden', async () => {
  const pdf = handmade('A', {
    ...TRANSPARENT,
    catalog: '/OCProperties<</OCGs[@secret]/D<</OFF[@secret]>>>>',
    secret: '<</Type/OCG/Name(Secret)>>',
    resources: `<</Font<</F @font>>/ExtGState<</Half<</ca 0.3>>>>/Properties<</L @secret>>/XObject<</Scan @scan>>>>`,
    scan: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray/Filter/ASCIIHexDecode>> stream ee>',
    Atext: `<<>> stream q 300 0 0 200 0 0 cm /Scan Do Q /OC /L BDC 0 g 0 0 300 100 re f EMC
      /Half gs 0 0 1 rg 50 50 100 100 re f`,
  });
  const { report, readers, after } = await opaque(pdf);
  expect(report).toMatchObject({ layers: 1, changedPages: [1] });
  expect(after.every(grey => grey > 200)).toBe(true);
  expect(readers.everything()).not.toMatch(/OCProperties|Secret/);
});
