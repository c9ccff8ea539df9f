import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../test/pdfReaders';
import type { CertificationLevel } from '../request';
import { changesAfter } from './changesAfter';

type Objects = Record<number, string>;

/** A file by the numbers of its objects, or an update of one. An empty text frees a number. */
function write(objects: Objects, { before = Buffer.from('%PDF-1.7\n'), trailer = '/Root 1 0 R/Info 15 0 R' } = {}) {
  const previous = /startxref\n(\d+)\n%%EOF\n$/.exec(before.toString('latin1'))?.[1];
  let text = '';
  let table = 'xref\n';
  for (const [number, object] of Object.entries(objects)) {
    const isFree = object === '';
    table += `${number} 1\n${isFree ? '0000000000 00001 f' : `${String(before.length + text.length).padStart(10, '0')} 00000 n`} \n`;
    if (!isFree) text += `${number} 0 obj\n${object}\nendobj\n`;
  }
  const start = before.length + text.length;
  const end = `trailer\n<</Size 99${trailer}${previous ? `/Prev ${previous}` : ''}>>\nstartxref\n${start}\n%%EOF\n`;
  return Buffer.concat([before, Buffer.from(text + table + end, 'latin1')]);
}

const stream = (data: string, entries = '') => `<<${entries}/Length ${data.length}>>\nstream\n${data}\nendstream`;
const form = (data: string) => stream(data, '/Type/XObject/Subtype/Form/BBox[0 0 90 20]');
const signature = '<</Type/Sig/SubFilter/adbe.pkcs7.detached/ByteRange[0 99999 99999 9]/Contents<00>>>';

const TEXT = 'BT /F 20 Tf 20 150 Td (Total 100) Tj ET q 160 0 0 12 20 34 cm /Scan Do Q';

const SCAN = '/Type/XObject/Subtype/Image/Width 80/Height 6/BitsPerComponent 8/ColorSpace/DeviceGray';

/**
 * Its first page says "Total 100", and has a scan whose left half is empty, an answer, a signature and an empty field for
 * another, whose picture is partly a seal of the page. Nothing has the number 20.
 */
const OBJECTS = {
  1: '<</Type/Catalog/Pages 2 0 R/AcroForm 5 0 R/Metadata 16 0 R/StructTreeRoot 17 0 R>>',
  2: '<</Type/Pages/Count 2/Kids[3 0 R 4 0 R]/MediaBox[0 0 300 200]/Resources 7 0 R>>',
  3: '<</Type/Page/Parent 2 0 R/Contents 6 0 R/Annots 11 0 R>>',
  4: '<</Type/Page/Parent 2 0 R/Contents 6 0 R>>',
  5: '<</Fields[8 0 R 9 0 R 10 0 R]/SigFlags 3>>',
  6: stream(TEXT).replace(/\d+(?=>>)/, '24 0 R'),
  7: '<</Font<</F 12 0 R>>/XObject<</Logo 20. % there is none\n0 R/Old 25 1 R/Seal 19 0 R/Scan 22 0 R>>>>',
  8: '<</Type/Annot/Subtype/Widget/FT/Sig/T(Mayor)/V 14 0 R/Rect[10 10 90 30]/AP<</N 13 0 R>>>>',
  9: '<</Type/Annot/Subtype/Widget/FT/Sig/T(Clerk)/Rect[110 10 190 30]/AP 23 0 R>>',
  10: '<</Type/Annot/Subtype/Widget/FT/Tx/T(Name)/V(Ada)/DA(/Helv 9 Tf)/Rect[210 10 290 30]>>',
  11: '[8 0 R 9 0 R 10 0 R]',
  12: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  13: form('BT (Signed) Tj ET'),
  14: '<</Type/Sig/Reason(Read)/ByteRange[0 9 99 9]/Contents<00>>>',
  15: '<</Title(Budget)>>',
  16: stream('<x/>', '/Type/Metadata/Subtype/XML'),
  17: '<</Type/StructTreeRoot/K 18 0 R/ParentTree<</Nums[0 18 0 R]>>>>',
  18: '<</Type/StructElem/S/Document/P 17 0 R>>',
  19: form('BT (Seal) Tj ET'),
  21: form('BT (Sign here) Tj ET'),
  22: stream(`${'\xff'.repeat(40)}${'\xff\0'.repeat(20)}`.repeat(6), SCAN),
  23: '<</N 21 0 R/D 19 0 R>>',
  24: `${TEXT.length}`,
};
const SIGNED = write(OBJECTS);
const widget = (entries: string) => `<</Type/Annot/Subtype/Widget/FT/Sig/T(New)/V 31 0 R${entries}>>`;
const seen = (rect: string, more: Objects = {}): Objects => ({
  5: '<</Fields[8 0 R 9 0 R 10 0 R 30 0 R]/SigFlags 3>>',
  11: '[8 0 R 9 0 R 10 0 R 30 0 R]',
  30: widget(`/Rect[${rect}]/AP<</N 32 0 R>>`),
  31: signature,
  32: form('0 0 90 20 re f'),
  ...more,
});

const judge = (update: Objects, certification?: CertificationLevel) =>
  changesAfter(write(update, { before: SIGNED }), SIGNED.length, { certification: certification ?? null });

test.each<[string, Objects, object?]>([
  ['nothing', {}],
  [
    'a signature in the field that was meant for it',
    { 9: OBJECTS[9].replace('>>', '/V 30 0 R>>'), 21: form('BT (Clerk) Tj ET'), 30: signature },
    { signatures: 1 },
  ],
  ['a font that no answer names', { 5: OBJECTS[5].replace('>>', '/DR<</Font<</Other 12 0 R>>>>>>') }],
  ['a signature at the edge of another one', seen('84 10 104 30')],
  ['a signature over the empty part of a scan', seen('24 34 96 46')],
  ['a signature beside the text', seen('110 50 190 70'), { signatures: 1 }],
  ['a signature that is left out of the form', seen('110 50 190 70', { 5: OBJECTS[5] }), { signatures: 1 }],
  [
    'a time stamp',
    { ...seen('0 0 0 0'), 31: signature.replace('adbe.pkcs7.detached', 'ETSI.RFC3161') },
    { timestamps: 1, signatures: 0 },
  ],
  [
    'a signature with its tags',
    {
      ...seen('0 0 0 0'),
      17: '<</Type/StructTreeRoot/K 18 0 R/ParentTree<</Nums[0 18 0 R 1 33 0 R]>>/ParentTreeNextKey 2>>',
      18: '<</Type/StructElem/S/Document/P 17 0 R/K[33 0 R]>>',
      33: '<</S/Form/P 18 0 R/K<</Type/OBJR/Obj 30 0 R>>>>',
    },
  ],
  [
    'validation data',
    { 1: OBJECTS[1].replace('>>', '/DSS<</Certs[30 0 R]>>/Extensions<</ADBE 1>>>>'), 30: stream('cert') },
    { validationData: true },
  ],
  ['metadata', { 15: '<</Title(Other)>>', 16: stream('<y/>', '/Type/Metadata/Subtype/XML') }],
  [
    'everything written another way',
    {
      1: '<</StructTreeRoot 17 0 R/AcroForm 40 0 R/Pages 2 0 R/Metadata 16 0 R/Type/Catalog>>',
      6: stream(`${Buffer.from(TEXT).toString('hex')}>`, '/Filter/ASCIIHexDecode'),
      10: '<</Type/Annot/Subtype/Widget/FT/Tx/T 41 0 R/V<416461>/DA(/Helv 9 Tf)/Rect[210.0 10 290 +30]>>',
      40: OBJECTS[5],
      41: '(N\\141me)',
    },
  ],
])('%s leaves the document as it was signed', async (_, update, found = {}) => {
  expect(await judge(update)).toMatchObject({ harmless: true, changes: [], ...found });
});

test.each<[string, Objects]>([
  ['a page removed', { 2: OBJECTS[2].replace('3 0 R 4 0 R', '3 0 R') }],
  ['pages in another order', { 2: OBJECTS[2].replace('3 0 R 4 0 R', '4 0 R 3 0 R') }],
  ['another content', { 6: stream('BT /F 20 Tf 20 150 Td (Total 900) Tj ET') }],
  ['a content that ends earlier', { 24: '9' }],
  ['a page turned', { 4: OBJECTS[4].replace('>>', '/Rotate 180>>') }],
  ['another font under the text', { 12: OBJECTS[12].replace('Helvetica', 'Symbol') }],
  ['something behind a reference that led to nothing', { 20: form('0 0 99 99 re f') }],
  ['something that other generations of a reference led to', { 25: form('0 0 99 99 re f') }],
  ['a picture taken away that covered something', { 19: '' }],
  [
    'a font for an answer that readers draw themselves',
    { 5: OBJECTS[5].replace('>>', '/DR<</Font<</Helv 12 0 R>>>>>>') },
  ],
  ['a script that runs at the opening', { 1: OBJECTS[1].replace('>>', '/OpenAction<</S/JavaScript/JS(x)>>>>') }],
  ['another reason', { 14: OBJECTS[14].replace('Read', 'Approved') }],
  ['another picture of the signature', { 13: form('BT (Approved) Tj ET') }],
  ['a signature removed', { 8: OBJECTS[8].replace('/V 14 0 R', '') }],
  ['another answer', { 10: OBJECTS[10].replace('Ada', 'Eve') }],
  ['a comment', { 11: '[8 0 R 9 0 R 10 0 R 30 0 R]', 30: '<</Type/Annot/Subtype/FreeText/Rect[0 0 9 9]>>' }],
  ['a signature over the text', seen('70 140 190 170')],
  ['one there that is left out of the form', seen('70 140 190 170', { 5: OBJECTS[5] })],
  ['a signature over another one', seen('40 10 100 30')],
  ['a signature over an answer', seen('200 0 250 40')],
  [
    'a signature that grows over the text as the page is shown smaller',
    { ...seen('110 50 190 70'), 30: widget('/F 8/Rect[110 80 190 100]') },
  ],
  [
    'a signature that runs a script',
    { ...seen('0 0 0 0'), 30: widget('/Rect[0 0 0 0]/AA<</E<</S/JavaScript/JS(x)>>>>') },
  ],
  [
    'the mayor’s signature shown at another place',
    { ...seen('110 50 190 70'), 30: widget('/Rect[110 50 190 70]').replace('31 0 R', '14 0 R') },
  ],
  ['a signature over what was scanned', seen('104 34 176 46')],
  [
    'a picture of a new signature that the page shows, too',
    { 9: OBJECTS[9].replace('>>', '/V 30 0 R>>'), 19: form('BT (Approved) Tj ET'), 30: signature },
  ],
  [
    'a page with two contents, of which some readers show the first',
    { 3: OBJECTS[3].replace('/Contents', '/Contents 30 0 R/Contents'), 30: stream('BT (Total 900) Tj ET') },
  ],
  [
    'a content whose length is wrong, so that some readers see more of it',
    { 6: `<</Length 900>>\nstream\n${TEXT}\nendstream\nendobj BT (Total 900) Tj ET\nendstream` },
  ],
  [
    'a page that ends twice, of which some readers see the rest',
    { 3: OBJECTS[3].replace('>>', ' endobj/Contents 30 0 R>>'), 30: stream('BT (Total 900) Tj ET') },
  ],
])('%s is a change', async (_, update) => {
  const { harmless, changes } = await judge(update);
  expect(harmless).toBe(false);
  expect(changes).not.toEqual([]);
});

test.each([
  ['that no text asks for', 'Other', OBJECTS[1], true],
  ['that the text asks for', 'Total', OBJECTS[1], false],
  ['that is an action, too', 'Other', OBJECTS[1].replace('>>', '/AA 30 0 R>>'), false],
])('a font %s joins those of a page', async (_, name, catalog, harmless) => {
  const fonts = (more = '') => `<</F 12 0 R${more}>>`;
  const signed = write({ ...OBJECTS, 1: catalog, 7: OBJECTS[7].replace(fonts(), ' 30 0 R'), 30: fonts() });
  const update = write({ 30: fonts(`/${name} 31 0 R`), 31: OBJECTS[12] }, { before: signed });
  expect((await changesAfter(update, signed.length)).harmless).toBe(harmless);
});

const lending = (resources: string) => OBJECTS[5].replace('>>', `/DR<<${resources}>>>>`);
const drawing = (list: string) => ({ 7: `<</Font<</F 12 0 R>>/XObject ${list}>>`, 50: form('BT (100) Tj ET') });
const otherDrawing = { 51: form('BT (900) Tj ET') };

test.each<[string, signed: Objects, update: Objects, harmless: boolean]>([
  [
    'the form lends the drawing of a new signature in place of the last one',
    {
      5: lending('/XObject<</Look 13 0 R>>/ProcSet[/PDF]'),
      13: form('/Look Do').replace('/Type', '/Resources<</XObject<</Look 19 0 R>>>>/Type'),
    },
    { 5: lending('/XObject<</Look 32 0 R>>/ProcSet[/PDF/Text]'), 32: form('') },
    true,
  ],
  [
    'a signature borrows that drawing',
    { 5: lending('/XObject<</Look 19 0 R>>'), 13: form('/L#6fok Do') },
    { 5: lending('/XObject<</Look 32 0 R>>'), 32: form('') },
    false,
  ],
  [
    'a signature borrows a font that wasn’t there',
    { 13: form('BT /New 9 Tf (Signed) Tj ET') },
    { 5: lending('/Font<</New 12 0 R>>') },
    false,
  ],
  [
    'an answer that readers draw themselves borrows it',
    { 5: lending('/XObject<</Look 19 0 R>>'), 10: OBJECTS[10].replace('9 Tf', '9 Tf /Look Do') },
    { 5: lending('/XObject<</Look 32 0 R>>'), 32: form('') },
    false,
  ],
  [
    'the pages have what the form lends',
    { 5: OBJECTS[5].replace('>>', '/DR 7 0 R>>') },
    { 7: OBJECTS[7].replace('22 0 R', '32 0 R'), 32: form('') },
    false,
  ],
  ['a library leaves its version', {}, { 2: OBJECTS[2].replace('>>', '/ITXT(2.1.7)>>') }, true],
  [
    'that version is a drawing',
    { 2: OBJECTS[2].replace('>>', '/ITXT 50 0 R>>'), ...drawing('2 0 R') },
    { 2: OBJECTS[2].replace('>>', '/ITXT 51 0 R>>'), ...otherDrawing },
    false,
  ],
  ['a page gets as its own what it inherits', {}, { 4: OBJECTS[4].replace('>>', '/MediaBox[0 0 300 200]>>') }, true],
  ['a page gets a size of its own', {}, { 4: OBJECTS[4].replace('>>', '/MediaBox[0 0 300 100]>>') }, false],
  ['metadata are a drawing', { 16: form('(100)'), ...drawing('1 0 R') }, { 16: form('(900)') }, false],
  [
    'the date of a page is a drawing',
    { 52: '<</Type/Page/LastModified 50 0 R>>', ...drawing('52 0 R') },
    { 52: '<</Type/Page/LastModified 51 0 R>>', ...otherDrawing },
    false,
  ],
  [
    'a part of a waiting signature field is a drawing',
    { 9: OBJECTS[9].replace('>>', '/MK 50 0 R>>'), ...drawing('9 0 R') },
    { 9: OBJECTS[9].replace('>>', '/V 30 0 R/MK 51 0 R>>'), 30: signature, ...otherDrawing },
    false,
  ],
])('%s', async (_, more, update, harmless) => {
  const signed = write({ ...OBJECTS, ...more });
  const { changes } = await changesAfter(write(update, { before: signed }), signed.length);
  expect(changes.length === 0).toBe(harmless);
});

test('an answer filled in is no change of the pages, though its picture is drawn anew', async () => {
  const answer = '<</Type/Annot/Subtype/Widget/FT/Tx/T(Name)/V(Ada)/Rect[9 9 90 30]/AP<</N 30 0 R>>>>';
  const signed = write({ ...OBJECTS, 9: answer, 30: form('BT (Ada) Tj ET') });
  const filled = write({ 9: answer.replace('Ada', 'Eve'), 30: form('BT (Eve) Tj ET') }, { before: signed });
  expect((await changesAfter(filled, signed.length)).changes).toEqual(['form']);
});

test.each<[string, (update: Buffer) => Buffer]>([
  [
    'lead back into what was signed',
    update => Buffer.concat([update, SIGNED.subarray(SIGNED.lastIndexOf('startxref'))]),
  ],
  ['end far before the file does', update => Buffer.concat([update, Buffer.alloc(2000, '\n')])],
  [
    'have two places for one object',
    update => {
      const row = /^6 1\n.{20}/ms.exec(SIGNED.toString('latin1'))?.[0];
      const end = update.lastIndexOf('trailer');
      return Buffer.concat([update.subarray(0, end), Buffer.from(`${row}`), update.subarray(end)]);
    },
  ],
])('tables that %s are read in more than one way', async (_, spoil) => {
  const update = spoil(write({ 6: OBJECTS[6] }, { before: SIGNED }));
  expect((await changesAfter(update, SIGNED.length)).changes).toEqual(['damaged']);
});

test('an answer whose places lead to each other in countless ways is judged soon', async () => {
  const places = Array.from({ length: 40 }, (_, index) => [10 + index, `<</Kids[${`${11 + index} 0 R `.repeat(9)}]>>`]);
  const signed = write({
    1: '<</Type/Catalog/Pages 2 0 R/AcroForm 3 0 R>>',
    2: '<</Type/Pages/Count 0/Kids[]>>',
    3: '<</Fields[4 0 R]>>',
    4: '<</FT/Tx/V(1)/Kids[10 0 R]>>',
    ...Object.fromEntries(places),
    50: '<<>>',
  });
  const update = write({ 3: '<</Fields[4 0 R]/DA(/F 0 Tf)>>' }, { before: signed });
  expect((await changesAfter(update, signed.length)).changes).toEqual(['form']);
});

test.each<[string, Objects, string]>([
  ['is a stream', { 30: stream('', '/Type/Catalog/Pages 31 0 R') }, '30 0 R'],
  ['has another generation', { 30: '<</Type/Catalog/Pages 31 0 R>>' }, '30 1 R'],
  ['has a stream for its pages', { 30: '<</Type/Catalog/Pages 32 0 R>>', 32: stream('', '/Type/Pages') }, '30 0 R'],
])('a new catalogue that %s is one for some readers', async (_, catalog, root) => {
  const update = { ...catalog, 31: '<</Type/Pages/Count 0/Kids[]>>' };
  const file = write(update, { before: SIGNED, trailer: `/Root ${root}` });
  expect((await changesAfter(file, SIGNED.length)).changes).toEqual(['damaged']);
});

test('an object that ends twice is found in a protected file, too', async () => {
  const signed = Buffer.from(protectedByQpdf(handmade('A'), '', ['256']));
  const text = signed.toString('latin1');
  const [, trailer = ''] = /trailer <<(.*)\/Size \d+/s.exec(text) ?? [];
  const [, keys = ''] = /\/Size \d+(.*)>>\nstartxref/s.exec(text) ?? [];
  const [, number = '', page = ''] = /(\d+) 0 obj\n<<(.*\/Type \/Page )>>/.exec(text) ?? [];
  const judged = (object: string) =>
    changesAfter(write({ [number]: object }, { before: signed, trailer: trailer + keys }), signed.length);
  expect((await judged(`<<${page}>>`)).harmless).toBe(true);
  expect((await judged(`<<${page} endobj/Contents 30 0 R>>`)).changes).toEqual(['damaged']);
});

test('objects that stand together are others when they begin elsewhere', async () => {
  const signed = write(
    {
      1: stream('\x02\x07\0', '/Type/XRef/W[1 1 1]/Index[3 1]/Size 10'),
      2: '<</Type/Catalog/Pages 4 0 R>>',
      4: '<</Type/Pages/Count 1/Kids[5 0 R]>>',
      5: '<</Type/Page/Parent 4 0 R/Contents 3 0 R>>',
      6: stream('BT (Total 100) Tj ET'),
      7: stream('3 0 [6 0 R] [9 0 R]', '/Type/ObjStm/N 1/First 8 0 R'),
      8: '4',
      9: stream('BT (Total 900) Tj ET'),
    },
    { trailer: '/Root 2 0 R/XRefStm 9' },
  );
  const judged = (first: string) =>
    changesAfter(write({ 8: first }, { before: signed, trailer: '/Root 2 0 R' }), signed.length);
  expect((await judged('4')).harmless).toBe(true);
  expect((await judged('12')).harmless).toBe(false);
});

test('after a certification that forbids all changes, only proofs may follow', async () => {
  const proof = { 1: OBJECTS[1].replace('>>', '/DSS<</Certs[30 0 R]>>>>'), 30: stream('cert') };
  const stamp = signature.replace('adbe.pkcs7.detached', 'ETSI.RFC3161');
  expect((await judge(proof, 1)).harmless).toBe(true);
  expect((await judge({ ...seen('0 0 0 0'), 31: stamp }, 1)).harmless).toBe(true);
  for (const update of [
    seen('0 0 0 0'),
    seen('0 0 0 0', { 5: OBJECTS[5] }),
    { ...seen('110 50 190 70'), 31: stamp },
    { 15: '<</Title(Other)>>' },
  ])
    expect((await judge(update, 1)).changes).toEqual(['forbidden']);
});

test('what stands before the header of a file moves nothing', async () => {
  const lead = Buffer.from('\n'.repeat(900));
  const changed = (update: Objects) => Buffer.concat([lead, write(update, { before: SIGNED })]);
  const end = lead.length + SIGNED.length;
  expect((await changesAfter(changed(seen('110 50 190 70')), end)).harmless).toBe(true);
  expect((await changesAfter(changed({ 20: form('0 0 99 99 re f') }), end)).harmless).toBe(false);
});
