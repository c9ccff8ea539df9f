import { zlibSync } from 'fflate';
import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { NO_CLEAN } from '../../cleaning/cleanOptions';
import { allDicts } from '../../pdf/cleanup';
import { asStream, entryAt, itemsAt, nameAt, numberAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import type { PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { headerVersion } from '../../pdf/version';
import type { ImageCodec } from '../../pictures/imageCodec';
import { optimizePdf } from './optimizePdf';

const zlib = (data: string, level?: 0 | 1) =>
  Buffer.from(zlibSync(Buffer.from(data, 'latin1'), { level })).toString('latin1');

test('equal fonts, pictures and contents are there once, but not what belongs to one page', async () => {
  const font = (rank: number) => `<</Type/Font/Subtype/TrueType/BaseFont/A/FontDescriptor @descriptor${rank}>>`;
  const descriptor = (rank: number) => `<</Type/FontDescriptor/FontName/A/FontFile2 @program${rank}>>`;
  const page = (rank: number, more = '') =>
    `/Annots[@note${rank}]/Resources<</Font<</F @font/G @font${rank}>>/XObject<</I @image${rank}>>>>${more}`;
  const image = (more: string) =>
    `<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8${more}>> stream .`;
  const note = '<</Type/Annot/Subtype/Text/Rect[0 0 9 9]/Contents(same)>>';
  const file = handmade('A B C D', {
    A: page(1),
    B: page(2),
    C: page(3, '/StructParents 0'),
    D: page(3, '/StructParents 1'),
    ...Object.fromEntries(['A', 'B', 'C', 'D'].map(name => [`${name}text`, '<<>> stream BT /F 9 Tf (same) Tj ET'])),
    ...Object.fromEntries([1, 2, 3].map(rank => [`font${rank}`, font(rank)])),
    ...Object.fromEntries([1, 2, 3].map(rank => [`descriptor${rank}`, descriptor(rank)])),
    ...Object.fromEntries([1, 2, 3].map(rank => [`program${rank}`, `<<>> stream ${rank === 3 ? 'other' : 'equal'}`])),
    ...Object.fromEntries([1, 2, 3].map(rank => [`note${rank}`, note])),
    image1: image(''),
    image2: image(''),
    image3: image('/Name/Other'),
  });
  const { bytes, mergedObjects } = await optimizePdf(file);
  // A program, a descriptor, a font, an image and a content.
  expect(mergedObjects).toBe(5);
  const dicts = allDicts(await openPdf(bytes));
  const count = (key: string, value: string) => dicts.filter(dict => nameAt(dict, key) === value).length;
  expect([count('Subtype', 'TrueType'), count('Subtype', 'Image'), count('Subtype', 'Text')]).toEqual([2, 2, 3]);
  expect(pdfReaders(bytes).pages()).toHaveLength(4);
});

test('streams are packed where it pays, and nothing of them is lost', async () => {
  const plain = 'BT /F 9 Tf (text that is long enough) Tj ET '.repeat(9);
  const rows = Buffer.from(zlib('\x02abc\x02\x00\x00\x00'.repeat(20), 0), 'latin1').toString('hex');
  const data = {
    plain: `<<>> stream ${plain}`,
    hex: `<</Filter/ASCIIHexDecode>> stream ${Buffer.from(plain).toString('hex')}>`,
    hasty: `<</Filter/FlateDecode>> stream ${zlib(plain, 0)}`,
    // Each row holds the differences to the one above.
    predicted: `<</Filter[/ASCIIHexDecode/FlateDecode]/DecodeParms[null<</Predictor 12/Columns 3>>]>> stream ${rows}>`,
    jpeg: `<</Filter[/ASCIIHexDecode/DCTDecode]>> stream ${'FFD8'.repeat(40)}>`,
    well: `<</Filter/FlateDecode>> stream ${zlib(plain)}`,
    damaged: `<</Filter/FlateDecode>> stream ${zlib(plain, 1).slice(0, -20)}${' '.repeat(60)}`,
    short: `<<>> stream ${'a'.repeat(63)}`,
    metadata: `<</Type/Metadata>> stream ${plain}`,
  };
  const names = Object.keys(data);
  const file = handmade('A', { ...data, catalog: `/Data[@${names.join(' @')}]` });
  const read = async (bytes: Uint8Array) => {
    const { catalog, context } = await openPdf(bytes);
    return itemsAt(catalog, 'Data').map(ref => asStream(context.lookup(ref)) as PDFStream);
  };
  const { bytes, compressedStreams } = await optimizePdf(file);
  const [before, after] = [await read(file), await read(bytes)];
  const smaller = names.filter((_, at) => (after[at]?.getContentsSize() ?? 0) < (before[at]?.getContentsSize() ?? 0));
  expect(smaller).toEqual(['plain', 'hex', 'hasty', 'predicted', 'jpeg']);
  expect(compressedStreams).toBe(smaller.length);
  expect(after.map(stream => readableBytes(stream))).toEqual(before.map(stream => readableBytes(stream)));
});

test('a file that can’t become smaller is given back, unless something was to leave it', async () => {
  const small = await optimizePdf(handmade('A', { Atext: `<<>> stream ${'BT /F 9 Tf (text) Tj ET '.repeat(99)}` }));
  expect(small).toMatchObject({ unchanged: false, compressedStreams: 1 });
  const again = await optimizePdf(small.bytes);
  expect(again).toMatchObject({ unchanged: true, before: small.after, after: small.after, cleaned: null });
  expect(again.bytes).toBe(small.bytes);
  const cleaned = await optimizePdf(small.bytes, { clean: NO_CLEAN });
  expect(cleaned).toMatchObject({ unchanged: false, cleaned: { comments: 0 } });
  expect(await optimizePdf(small.bytes, { embed: { list: ' ; ' } })).toMatchObject({ unchanged: true });
});

test('a copy that is to be light has object streams, whatever its file says that it is', async () => {
  const font = '<</Type/Font/Subtype/Type1/BaseFont/Times-Roman>>';
  const xmp =
    '<<>> stream <rdf:RDF><rdf:Description xmlns:pdfaid="http://www.aiim.org/pdfa/ns/id/" pdfaid:part="1"/></rdf:RDF>';
  const B = '/Resources<</Font<</F @font/G @font1/H @font2>>>>';
  const info = '/GTS_PDFXVersion(PDF/X-3:2002)';
  const { save } = await opened(
    handmade('A B', { B, info, catalog: '/Metadata @xmp', xmp, font1: font, font2: font }, '1.4'),
  );
  const { bytes, reduced, pages } = await save(undefined, undefined, { reduce: {}, codec: {} as ImageCodec });
  expect(headerVersion(bytes)).toBe('1.5');
  expect(reduced).toMatchObject({ mergedObjects: 1, cleaned: null });
  expect(pages()).toEqual(['A', 'B']);
});

test.each(['placeholders', 'remove'] as const)(
  '%s: pictures go, letters and what text shows through stay',
  async mode => {
    const image = (more: string, data = 'aaaaaaaa') =>
      `<</Type/XObject/Subtype/Image/Width 8/Height 8${more}>> stream ${data}`;
    const stencil = '/ImageMask true/BitsPerComponent 1';
    const grey = '/ColorSpace/DeviceGray/BitsPerComponent 8';
    const file = handmade('A', {
      A: '/Resources<</Font<</F @font/L @letters>>/XObject<</I @picture>>/ExtGState<</S @see>>>>',
      Atext:
        '<<>> stream q 100 0 0 100 0 0 cm /I Do Q BT /L 50 Tf 150 100 Td (a) Tj ET /S gs BT /F 20 Tf 20 150 Td (A) Tj ET',
      picture: image(`${grey}/SMask @mask/OC @layer/Name/Picture`, '\x00'.repeat(64)),
      mask: image(`${grey}/Name/Mask`, '\xff'.repeat(64)),
      layer: '<</Type/OCG/Name(Layer)>>',
      catalog: '/OCProperties<</OCGs[@layer]/D<<>>>>',
      letters: `<</Type/Font/Subtype/Type3/FontBBox[0 0 1 1]/FontMatrix[1 0 0 1 0 0]/FirstChar 97/LastChar 97/Widths[1]
      /Encoding<</Differences[97/a]>>/CharProcs<</a @glyph>>/Resources<</XObject<</G @bitmap>>>>>>`,
      glyph: '<<>> stream 1 0 0 0 1 1 d1 /G Do',
      bitmap: image(`${stencil}/Name/Letter`, '\x00'.repeat(8)),
      see: '<</Type/ExtGState/SMask<</S/Luminosity/G @group>>>>',
      group: `<</Type/XObject/Subtype/Form/BBox[0 0 300 200]/Group<</S/Transparency/CS/DeviceGray>>/Resources<</XObject<</W @white>>>>>> stream 300 0 0 200 0 0 cm /W Do`,
      white: image(`${grey}/Name/White`, '\xff'.repeat(64)),
    });
    const { bytes, stripped, unchanged } = await optimizePdf(file, { images: mode });
    expect([stripped, unchanged]).toEqual([1, false]);
    const dicts = allDicts(await openPdf(bytes)).filter(dict => nameAt(dict, 'Subtype') === 'Image');
    expect(dicts.map(dict => nameAt(dict, 'Name')).sort()).toEqual(['Letter', 'White', undefined]);
    expect(dicts.filter(dict => numberAt(dict, 'Width') === 1 && entryAt(dict, 'OC'))).toHaveLength(1);

    const { width, greys } = pdfReaders(bytes).picture(1);
    const shade = (x: number, y: number) =>
      greys[Math.round(((200 - y) * 150) / 72) * width + Math.round((x * 150) / 72)];
    expect([shade(50, 50), shade(175, 125)]).toEqual([mode === 'remove' ? 255 : 217, 0]);
    // The letter that is seen through a picture.
    expect(greys.some((grey, at) => grey < 50 && at % width < 80 && at < 120 * width)).toBe(true);
  },
);
