import { expect, test } from 'vitest';
import { handmade, link, outline } from '../../../../test/fixtures/handmade';
import { photograph } from '../../../../test/fixtures/photograph';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import type { SanitizeOptions } from '../../cleaning/sanitizing';
import { latin1 } from '../../pdf/strings';
import { sanitizeInventory, sanitizePdf } from './sanitizePdf';

const picture = (word: string, entries = '') =>
  `<</Type/XObject/Subtype/Image/Width 5/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray${entries}>> stream ${word}`;
const annotation = (kind: string, entries: string) => `<</Type/Annot/Subtype/${kind}/Rect[20 20 40 40]${entries}>>`;
const look = (text: string) =>
  `<</Type/XObject/Subtype/Form/BBox[0 0 100 20]/Resources<</Font<</F @font>>>>>> stream BT /F 9 Tf 2 2 Td (${text}) Tj ET`;

/** In it, each category has its secret in every place that could tell it. */
const FILE = handmade('A1 A2', {
  info: '/Title(Wmeta)/Author(Wmeta)',
  catalog: `/Lang(fr)/MarkInfo<</Marked true>>/StructTreeRoot @tags/Metadata @xmp/PageMode/UseOutlines/Outlines @outlines
    /AF[@listed]/Names<</AP<</Names[(Stamp)@stamp]>>/JavaScript<</Names[(Wscript)@script]>>/Templates<</Names[(Wscript)@hiddenPage]>>/EmbeddedFiles<</Names[(Wfile)@listed]>>
    /Dests<</Names[(Wplace)[@A1/Fit]]>>>>/Search<</Indexes[<</Name/X/Index @index>>]>>
    /AcroForm<</Fields[@field]/DA(/F 9 Tf)/DR @resources1/CO[@field]>>
    /OCProperties<</OCGs[@seen @hidden]/D<</OFF[@hidden]/Order[@seen @hidden]/AS[<</Event/View/OCGs[@hidden]/Category[/View]>>]>>>>`,
  A1: `/StructParents 0/PieceInfo<</App<</Private(Wmeta)>>>>/ACME_page<</F(Wmeta)>>/AA<</O @script>>/AF[@ofPage]
    /Annots[@note @answer @window @clip @web @byName @chain @field @onLayer]
    /Resources @resources1`,
  // Some writers give them to the form as well.
  resources1:
    '<</Font<</F @font>>/XObject<</Im @image/Hid @hiddenImage/Alt @substitute/Photo @photo/Written @written>>/Properties<</S @seen/H @hidden>>>>',
  A1text: `<<>> stream /P<</MCID 0>>BDC BT /F 20 Tf 20 150 Td (A1) Tj ET EMC q 50 0 0 10 20 100 cm /Im Do Q q 32 0 0 16 250 20 cm /Photo Do Q q 32 0 0 16 250 40 cm /Written Do Q
    /OC/S BDC BT /F 9 Tf 90 150 Td (shown) Tj ET EMC
    /Span<</MCID 1/ActualText(Wlayer)>>BDC /OC/H BDC BT /F 9 Tf 90 130 Td (Wlayer) Tj ET q 9 0 0 9 0 0 cm /Hid Do Q EMC EMC`,
  A2: '/CropBox[0 100 300 200]/Annots[@outside]/Resources<</Font<</F @font>>/XObject<</Out @outsideImage/Hid @hiddenImage>>>>',
  A2text: `<<>> stream BT /F 20 Tf 20 150 Td (A2) Tj 0 -100 Td (Wcrop) Tj ET q 50 0 0 10 20 20 cm /Out Do Q`,
  photo: `<</Type/XObject/Subtype/Image/Filter/DCTDecode/Width 16/Height 8/BitsPerComponent 8/ColorSpace/DeviceGray/OPI<</2.0<</F(Wmeta)>>>>>> stream ${latin1(photograph(1))}`,
  written: `<</Type/XObject/Subtype/Image/Filter[/ASCIIHexDecode/DCTDecode]/Width 16/Height 8/BitsPerComponent 8/ColorSpace/DeviceGray>> stream ${Buffer.from(photograph(1)).toString('hex')}>`,
  xmp: '<</Type/Metadata/Subtype/XML>> stream <x>Wmeta</x>',
  hiddenPage: '<</Type/Template/MediaBox[0 0 9 9]/Contents @hiddenText>>',
  hiddenText: '<<>> stream BT (Wscript) Tj ET',
  script: '<</S/JavaScript/JS(Wscript)>>',
  index: '<</Type/Filespec/F(i)/EF<</F @indexed>>>>',
  indexed: '<</Type/EmbeddedFile>> stream Windex',

  listed: '<</Type/Filespec/F(Wfile)/EF<</F @embedded>>>>',
  ofPage: '<</Type/Filespec/F(Wfile)/EF<</F @embedded>>>>',
  ofTag: '<</Type/Filespec/F(Wfile)/EF<</F @embedded>>>>',
  embedded: '<</Type/EmbeddedFile>> stream Wfile',
  clip: annotation('FileAttachment', '/Contents(Wfile)/FS @ofPage'),

  note: annotation('Text', '/Contents(Wnote)/Popup @window/StructParent 1/AP<</N @stamp>>'),
  stamp: look('Wnote'),
  answer: annotation('Text', '/Contents(Wnote)/IRT @note'),
  window: annotation('Popup', '/Contents(Wnote)/Parent @note'),

  web: link('/Contents(Wlink)/A<</S/URI/URI(https://Wlink.fr)>>/StructParent 2'),
  byName: link('/Dest(Wplace)'),
  chain: link('/A<</S/GoTo/D[@A2/Fit]/Next[@script<</S/URI/URI(https://Wlink.fr)>>]>>'),
  ...outline(['/Title(Wmark)/Dest(Wplace)', '/Title(Wmark)/A<</S/URI/URI(https://Wlink.fr)>>']),

  field: annotation(
    'Widget',
    '/FT/Tx/T(Wfield)/TU(Wfield)/V(Wfield)/AA<</C @script>>/AP<</N @answerLook>>/StructParent 3',
  ),
  answerLook: look('Wfield'),

  seen: '<</Type/OCG/Name(visible)>>',
  hidden: '<</Type/OCG/Name(Wlayer)/Usage<</CreatorInfo<</Creator(Wlayer)>>>>>>',
  hiddenImage: picture('Wlayer'),
  onLayer: link('/Contents(Wlayer)/OC @hidden/Dest[@A1/Fit]'),
  outside: annotation('Link', '/Contents(Wcrop)/Dest[@A1/Fit]'),
  outsideImage: picture('Wcrop'),
  image: picture('seen!', '/PTEX.FileName(Wmeta)/Alternates[<</Image @substitute/DefaultForPrinting true>>]'),
  substitute: picture('Wother'),

  tags: `<</Type/StructTreeRoot/K @document/ParentTree<</Nums[0[@para @span]1 @noteTag 2 @linkTag 3 @fieldTag]>>>>`,
  document: '<</S/Document/Info<</Author(Wmeta)>>/P @tags/K[@para @span @noteTag @linkTag @fieldTag]>>',
  para: '<</S/P/P @document/Pg @A1/K 0/AF[@ofTag]>>',
  span: '<</S/Span/P @document/Pg @A1/K 1/ActualText(Wlayer)/T(Wlayer)>>',
  noteTag: '<</S/Annot/P @document/Pg @A1/Alt(Wnote)/K<</Type/OBJR/Obj @note>>>>',
  linkTag: '<</S/Link/P @document/Pg @A1/Alt(Wlink)/K<</Type/OBJR/Obj @web>>>>',
  fieldTag: '<</S/Form/P @document/Pg @A1/Alt(Wfield)/K<</Type/OBJR/Obj @field>>>>',
});

const CATEGORIES: [word: string, options: SanitizeOptions][] = [
  ['Wmeta', { metadata: true }],
  ['Wscript', { javascript: true }],
  ['Wfile', { attachments: true }],
  ['Wlink', { links: true }],
  ['Wnote', { comments: true }],
  ['Wmark', { bookmarks: true }],
  ['Wplace', { destinations: true }],
  ['Wfield', { formFields: 'remove' }],
  ['Wlayer', { hiddenLayers: true }],
  ['Windex', { searchIndex: true }],
  ['Wcrop', { croppedContent: true }],
  ['Wother', { alternates: true }],
];
const WORDS = CATEGORIES.map(([word]) => word);
const EVERYTHING: SanitizeOptions = Object.assign({}, ...CATEGORIES.map(([, options]) => options));

async function cleaned(options: SanitizeOptions, file = FILE) {
  const { bytes, report } = await sanitizePdf(file, options);
  const readers = pdfReaders(bytes);
  const text = readers.everything();
  return { ...readers, bytes, report, text, words: WORDS.filter(word => text.includes(word)) };
}

test('nothing of what is ticked is in any object of the copy, and its pages show what they showed', async () => {
  expect(WORDS.filter(word => !pdfReaders(FILE).everything().includes(word))).toEqual([]);
  const { words, text, pages, picture, report, bytes } = await cleaned(EVERYTHING);
  expect(words).toEqual([]);
  expect(text).not.toMatch(/Exif|45786966/);
  for (const seen of ['visible', 'seen!']) expect(text).toContain(seen);
  expect(pages().join()).toMatch(/A1\s+shown.*A2/s);
  expect(picture(2)).toMatchObject({ width: 625, greys: { length: 625 * 209 } });
  expect(report).toMatchObject({
    croppedPagesCleaned: 1,
    croppedPagesLeft: 0,
    hiddenLayersRemoved: 1,
    fieldsRemoved: 1,
  });
  const left = Object.entries(await sanitizeInventory(bytes)).filter(([, found]) => found);
  expect(left).toEqual([['internalLinks', 2]]);
});

test.each(CATEGORIES)('%s goes alone', async (word, options) => {
  const { words } = await cleaned(options);
  // An index repeats all that there was.
  expect(words).toEqual(WORDS.filter(other => other !== word && other !== 'Windex'));
});

test('the counts that are told before are those of what goes', async () => {
  const found = await sanitizeInventory(FILE);
  expect(found).toMatchObject({ croppedPages: 1, searchIndex: true, metadata: true, internalLinks: 4 });
  const { report } = await cleaned(EVERYTHING);
  const { scripts, attachments, links, comments, bookmarks, destinations, fields, hiddenLayers, alternates } = found;
  expect(report).toMatchObject({
    scriptsRemoved: scripts,
    attachmentsRemoved: attachments,
    linksRemoved: links,
    commentsRemoved: comments,
    bookmarksRemoved: bookmarks,
    destinationsRemoved: destinations,
    fieldsRemoved: fields,
    hiddenLayersRemoved: hiddenLayers,
    alternatesRemoved: alternates,
  });
});

test('tags tell nothing of a page that another program has removed', async () => {
  const file = handmade('A1', {
    catalog: '/StructTreeRoot @tags',
    tags: '<</Type/StructTreeRoot/K[@seen @gone]>>',
    seen: '<</S/Figure/P @tags/Pg @A1/K 0/Alt(seen)>>',
    gone: '<</S/Figure/P @tags/Pg null/K 0/Alt(Wgone)>>',
    A1text: '<<>> stream /Figure<</MCID 0>>BDC 20 20 50 50 re f EMC',
  });
  const { text } = await cleaned({ bookmarks: true }, file);
  expect([text.includes('seen'), text.includes('Wgone')]).toEqual([true, false]);
});

test('a protected file stays as protected, and its signatures end', async () => {
  const file = handmade('A1', {
    A1: '/Annots[@signed]',
    catalog: '/AcroForm<</Fields[@signed]/SigFlags 3>>/Perms<</DocMDP @signature>>',
    signed: annotation('Widget', '/FT/Sig/T(s)/V @signature'),
    signature: '<</Type/Sig/Filter/Adobe.PPKLite/Name(Wsigner)/Contents<00>/ByteRange[0 0 0 0]>>',
  });
  const locked = protectedByQpdf(file, 'ouvrir', ['256', '--extract=n']);
  const { bytes } = await sanitizePdf(locked, { comments: true, password: 'ouvrir' });
  const [before, after] = [locked, bytes].map(pdf => pdfReaders(pdf, 'ouvrir'));
  expect(after?.qpdf('--show-encryption')).toBe(before?.qpdf('--show-encryption'));
  expect(after?.everything()).not.toMatch(/Wsigner|ByteRange|SigFlags|DocMDP/);
});

test('of a cropped page, what is cut by its edge stays, and one that can’t be read is told', async () => {
  const half = 'BT /F 40 Tf 100 90 Td (half) Tj 0 -80 Td (Wcrop) Tj ET 0 60 300 80 re S';
  const file = handmade('A1 A2', {
    A1: '/CropBox[0 100 300 200]',
    A2: '/CropBox[0 100 300 200]',
    A1text: `<<>> stream ${half}`,
    A2text: '<<>> stream BT /Missing 9 Tf 9 9 Td (Wcrop) Tj ET',
  });
  const { picture, report, text } = await cleaned({ croppedContent: true }, file);
  expect(report).toMatchObject({ croppedPagesCleaned: 1, croppedPagesLeft: 1 });
  expect(text.match(/Wcrop/g)).toHaveLength(1);
  const whole = pdfReaders(file).picture(1);
  expect(Buffer.compare(picture(1).greys, whole.greys.subarray(0, picture(1).greys.length))).toBe(0);
});

test('text goes that lies beside a sheet without a crop', async () => {
  const file = handmade('A1', { A1text: '<<>> stream BT /F 20 Tf 20 150 Td (A1) Tj 300 0 Td (Wcrop) Tj ET' });
  const { report, text, pages } = await cleaned({ croppedContent: true }, file);
  expect([report.croppedPagesCleaned, text.includes('Wcrop'), pages()]).toEqual([1, false, ['A1']]);
});

test('of a cropped scan, only what is seen of it stays', async () => {
  const scan = '/Width 30/Height 20/ColorSpace/DeviceGray/BitsPerComponent 8';
  const file = handmade('A1', {
    A1: '/CropBox[0 100 300 200]/Resources<</XObject<</Scan @scan>>>>',
    A1text: '<<>> stream 300 0 0 200 0 0 cm /Scan Do',
    scan: `<</Subtype/Image${scan}>> stream ${'seen'.repeat(75)}${'Wcrop'.repeat(60)}`,
  });
  const { report, text, picture } = await cleaned({ croppedContent: true }, file);
  expect(report).toMatchObject({ croppedPagesCleaned: 1, croppedPagesLeft: 0 });
  expect([text.includes('seenseen'), text.includes('WcropWcrop')]).toEqual([true, false]);
  // The last row is only partly on the page.
  const seen = ({ greys, width }: ReturnType<typeof picture>) => greys.subarray(0, 208 * width);
  expect(Buffer.compare(seen(picture(1)), seen(pdfReaders(file).picture(1)))).toBe(0);
});

test('fields become what their pages show of them, as their scripts have it written', async () => {
  const format = '/AA<</F<</S/JavaScript/JS(AFNumber_Format\\(2, 2, 0, 0, "", true\\);)>>>>';
  const file = handmade('A1', {
    A1: '/Annots[@total]',
    catalog: '/AcroForm<</Fields[@total]/NeedAppearances true/DA(/F 9 Tf 0 g)/DR<</Font<</F @font>>>>>>',
    total: annotation('Widget', `/Rect[20 20 120 40]/FT/Tx/T(Wfield)/V(1234.5)${format}`),
  });
  const { pages, words, report } = await cleaned({ formFields: 'flatten', javascript: true }, file);
  expect([pages()[0]?.match(/1.?234,50/)?.length, words, report.fieldsRemoved]).toEqual([1, [], 1]);
});
