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
  ['Tab that follows the tags', { 4: OBJECTS[4].replace('>>', '/Tabs/S>>') }],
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
    'a field that grows over the text once it is signed',
    { 9: OBJECTS[9].replace('>>', '/F 8/V 30 0 R>>'), 30: signature },
  ],
  [
    'a signature as large as a page of text',
    { ...seen('0 0 500 400'), 11: OBJECTS[11], 4: OBJECTS[4].replace('>>', '/Annots[30 0 R]>>') },
  ],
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

/** The first page has a tagged text with a picture; the second one shows the same text, and no tag says what it is. */
const TAGGED: Objects = {
  ...OBJECTS,
  1: OBJECTS[1].replace('>>', '/MarkInfo<</Marked true>>/Lang(fr)>>'),
  3: OBJECTS[3].replace('>>', '/StructParents 0>>'),
  17: '<</Type/StructTreeRoot/K 18 0 R/ParentTree 40 0 R/ParentTreeNextKey 1/RoleMap 43 0 R/ClassMap 44 0 R>>',
  18: '<</Type/StructElem/S/Document/P 17 0 R/K[41 0 R 42 0 R]>>',
  40: '<</Nums[0[41 0 R 42 0 R]]>>',
  41: '<</Type/StructElem/S/P/P 18 0 R/Pg 3 0 R/K 0>>',
  42: '<</Type/StructElem/S/Figure/P 18 0 R/Pg 3 0 R/K 1/Alt(A seal)/C/Wide>>',
  43: '<</Total/H1>>',
  44: '<</Wide<</O/Layout/Placement/Block>>>>',
};
/** As a widespread library signs it: the field has a tag, and its page is numbered. */
const SIGNED_WITH_TAG: Objects = {
  ...seen('110 50 190 70'),
  4: OBJECTS[4].replace('>>', '/Annots[30 0 R]/Tabs/S/StructParents 1>>'),
  11: OBJECTS[11],
  17: (TAGGED[17] as string).replace('40 0 R', '45 0 R').replace('Key 1', 'Key 3'),
  18: (TAGGED[18] as string).replace('42 0 R]', '42 0 R 33 0 R]'),
  30: widget('/StructParent 2/Rect[110 50 190 70]/AP<</N 32 0 R>>'),
  33: '<</Type/StructElem/S/Form/P 18 0 R/Pg 4 0 R/K<</Type/OBJR/Obj 30 0 R>>>>',
  45: '<</Nums[0[41 0 R 42 0 R]2 33 0 R]>>',
};
/** In a document that has no other. */
const ONLY_TAG: Objects = {
  17: '<</Type/StructTreeRoot/K 18 0 R/ParentTree 45 0 R/ParentTreeNextKey 3>>',
  18: '<</Type/StructElem/S/Document/P 17 0 R/K 33 0 R>>',
  45: '<</Nums[2 33 0 R]>>',
};
const SEVERAL_TAGS: Objects = {
  ...TAGGED,
  17: (TAGGED[17] as string).replace('18 0 R', '[41 0 R 42 0 R]'),
  18: '<<>>',
  41: (TAGGED[41] as string).replace('P 18', 'P 17'),
  42: (TAGGED[42] as string).replace('P 18', 'P 17'),
};
/** In PDF 2.0 it also says which tags it means. */
const AROUND: Objects = {
  17: (SIGNED_WITH_TAG[17] as string).replace('K 18 0 R', 'K[50 0 R]/Namespaces[51 0 R]'),
  18: '<<>>',
  33: (SIGNED_WITH_TAG[33] as string).replace('P 18 0 R', 'P 50 0 R/NS 51 0 R'),
  41: (TAGGED[41] as string).replace('P 18', 'P 50'),
  42: (TAGGED[42] as string).replace('P 18', 'P 50'),
  50: '<</Type/StructElem/S/Document/P 17 0 R/NS 51 0 R/K[41 0 R 42 0 R 33 0 R]>>',
  51: '<</Type/Namespace/NS(http://iso.org/pdf2/ssn)>>',
};
async function expectChange(update: Objects, before = TAGGED) {
  const signed = write(before);
  const file = write({ ...SIGNED_WITH_TAG, ...update }, { before: signed });
  const { changes } = await changesAfter(file, signed.length);
  expect(changes).not.toEqual([]);
  expect(changes).not.toContain('damaged');
}
const tagged = (number: number, from: string | RegExp, to: string): Objects => {
  const object = SIGNED_WITH_TAG[number] ?? TAGGED[number] ?? '';
  expect(object).toMatch(from);
  return { [number]: object.replace(from, to) };
};

const { 18: _none, ...withEmptyTags } = { ...OBJECTS, 17: '<<>>' } as Objects;

test.each<[string, update: Objects, signed?: Objects]>([
  ['a signature with its tag', {}],
  [
    'the numbers of the tags in parts',
    {
      45: '<</Kids[46 0 R 47 0 R]>>',
      46: '<</Limits[0 0]/Nums[0[41 0 R 42 0 R]]>>',
      47: '<</Limits[2 2]/Nums[2 33 0 R]>>',
    },
  ],
  ['a page that gets a number and no tags', tagged(45, '2 33', '1[null]2 33')],
  ['a document whose tags were empty', ONLY_TAG, withEmptyTags],
  ['a new tag around several at the top', AROUND, SEVERAL_TAGS],
])('nothing else is heard: %s', async (_, update, before = TAGGED) => {
  const signed = write(before);
  const file = write({ ...SIGNED_WITH_TAG, ...update }, { before: signed });
  expect(await changesAfter(file, signed.length)).toMatchObject({ changes: [], signatures: 1 });
});

test.each<[string, Objects]>([
  ['a text in the place of what the tag holds', tagged(33, '/K', '/ActualText(Total 900)/K')],
  ['a description', tagged(33, '/K', '/Alt(Total 900)/K')],
  ['the long form of an abbreviation', tagged(33, '/K', '/E(Total 900)/K')],
  ['a language', tagged(33, '/K', '/Lang(de)/K')],
  ['a title', tagged(33, '/K', '/T(Total 900)/K')],
  ['attributes', tagged(33, '/K', '/A<</O/Table/Summary(Total 900)>>/K')],
  ['attributes by their class', tagged(33, '/K', '/C/Wide/K')],
  ['a role that the author has defined', tagged(33, '/S/Form', '/S/Total')],
  ['text of a page by its mark', tagged(33, /K(<<.*?>>)/, 'K[0$1]')],
  ['text of a page beside the field', tagged(33, '/Type/OBJR', '/Type/MCR/MCID 0')],
  ['text in the disguise of the field', tagged(33, '/K<</Type/OBJR', '/K 0/K2<</Type/OBJR')],
  [
    'a tag that says something and claims to be the field',
    tagged(33, '/K<</Type/OBJR/Obj 30 0 R>>', '/K 0/Obj 30 0 R/ActualText(Total 900)'),
  ],
  ['an answer', tagged(33, 'Obj 30', 'Obj 10')],
  ['tags that were there', tagged(33, /K(<<.*?>>)/, 'K[41 0 R$1]')],
])('who tags a new signature with %s changes what is heard', (_, update) => expectChange(update));

test.each<[string, Objects]>([
  ['the order of the tags', tagged(18, '41 0 R 42 0 R', '42 0 R 41 0 R')],
  ['a tag left out', tagged(18, '41 0 R 42 0 R', '42 0 R')],
  ['a text in the place of another', tagged(41, '/K', '/ActualText(Total 900)/K')],
  ['the description of a picture', tagged(42, 'A seal', 'Total 900')],
  ['the page to which a tag belongs', tagged(41, '/Pg 3', '/Pg 4')],
  ['the text to which a tag belongs', tagged(41, '/K 0', '/K 1')],
  ['the class of a tag', tagged(42, '/C/Wide', '')],
  ['what a class means', tagged(44, 'Block', 'Inline')],
  ['what a role means', tagged(43, 'H1', 'Artifact')],
  ['a role for the tags that are there', tagged(43, '/Total', '/P/Artifact/Total')],
  ['the language of the document', tagged(1, 'fr', 'de')],
  ['that it is tagged', tagged(1, 'true', 'false')],
  ['the tags of another page for one that has none', tagged(4, 'StructParents 1', 'StructParents 0')],
  ['tags for a page that has none', { ...tagged(45, '2 33', '1[41 0 R]2 33') }],
  ['the number of a page', tagged(3, 'StructParents 0', 'StructParents 1')],
  ['which tag belongs to which text', tagged(45, '41 0 R 42 0 R', '42 0 R 41 0 R')],
  ['a number that stands twice', tagged(45, '[0[', '[0 33 0 R 0[')],
  ['numbers out of order', tagged(45, /0(\[.*\])2 33 0 R/, '2 33 0 R 0$1')],
  ['numbers that are not looked for', tagged(45, '/Nums', '/Limits[2 2]/Nums')],
  ['the order in which Tab goes', tagged(4, '/Tabs/S', '/Tabs/R')],
])('a signature with its tag that changes %s is more than one', (_, update) => expectChange(update));

test.each([
  ['leaves one out', 50, '42 0 R', ''],
  ['has another order', 50, '41 0 R 42 0 R', '42 0 R 41 0 R'],
  ['says something else', 50, '/K', '/ActualText(Total 900)/K'],
  ['gives the usual tags another meaning', 51, '/NS', '/RoleMapNS<</P/Artifact>>/NS'],
])('a new tag around all others that %s is heard', (_, number, from, to) =>
  expectChange({ ...AROUND, [number]: (AROUND[number] as string).replace(from, to) }, SEVERAL_TAGS),
);

test.each<[string, string, string]>([
  ['drawn with a pen lets the text be read', '0 G 1 w 0 2 m 30 18 l 60 2 l 90 18 l S', 'overlaid'],
  ['on a white ground hides the text', '1 g 0 0 90 20 re f 0 G 1 w 0 2 m 90 18 l S', 'covered'],
])('a signature %s', async (_, drawn, kind) => {
  expect((await judge(seen('15 145 105 170', { 32: form(drawn) }))).changes).toEqual([kind]);
});

test('a signature gives no tags to a document without: a screen reader would pass over all that has none', async () => {
  const { 17: _, 18: __, ...untagged } = { ...OBJECTS, 1: OBJECTS[1].replace('/StructTreeRoot 17 0 R', '') };
  const signed = write(untagged);
  const file = write({ ...SIGNED_WITH_TAG, ...ONLY_TAG, 1: OBJECTS[1] }, { before: signed });
  expect((await changesAfter(file, signed.length)).changes).toEqual(['other']);
});

const OVER_TEXT = 'Rect[15 145 105 170]';
const WHITE = '1 g 0 0 90 20 re f';
const added = (entries: string, data = '', state = ''): Objects => ({
  11: '[8 0 R 9 0 R 10 0 R 30 0 R]',
  30: `<</Type/Annot/${entries}${data && '/AP<</N 31 0 R>>'}>>`,
  31: form(data).replace('/BBox', `/Resources<</Font<</F 12 0 R>>/ExtGState<</G<<${state}>>>>>>/BBox`),
});

test.each<[string, Objects, string[]]>([
  ['a comment beside the text', added('Subtype/FreeText/Rect[110 50 190 70]', WHITE), ['comments']],
  [
    'a comment that covers the text',
    added(`Subtype/FreeText/${OVER_TEXT}`, `${WHITE} 0 g BT (900) Tj ET`),
    ['comments', 'covered'],
  ],
  ['one without a drawing of its own', added(`Subtype/Square/${OVER_TEXT}/IC[1 1 1]`), ['comments', 'covered']],
  [
    'one that claims to be a marker',
    added(`Subtype/Highlight/${OVER_TEXT}`, `${WHITE} 0 g BT (900) Tj ET`),
    ['comments', 'covered'],
  ],
  [
    'one that claims to be the sign of a note',
    added('Subtype/Text/Rect[20 145 44 169]', WHITE),
    ['comments', 'covered'],
  ],
  [
    'one that covers it piece by piece',
    added(`Subtype/Stamp/${OVER_TEXT}`, '1 g 0 0 45 20 re 45 0 45 20 re f'),
    ['comments', 'covered'],
  ],
  [
    'one that covers it with a line',
    added(`Subtype/Ink/${OVER_TEXT}`, '1 G 20 w 0 9 m 90 10 l S'),
    ['comments', 'covered'],
  ],
  ['a marker', added(`Subtype/Highlight/${OVER_TEXT}`, '1 1 0 rg 0 0 90 20 re f'), ['comments']],
  [
    'the sign of a note',
    added('Subtype/Text/Rect[20 145 44 169]', '1 1 0 rg 0 0 90 20 re f 1 g 9 5 50 9 re f'),
    ['comments'],
  ],
  [
    'a frame around the text',
    added(`Subtype/Square/${OVER_TEXT}`, '1 0 0 rg 0 0 90 20 re 1 1 88 18 re f*'),
    ['comments'],
  ],
  ['a line under the text', added(`Subtype/Underline/${OVER_TEXT}`, '1 0 0 RG 0 1 m 90 1 l S'), ['comments']],
  [
    'a field that covers the text',
    added(`Subtype/Widget/FT/Tx/T(Sum)/V(900)/${OVER_TEXT}`, `${WHITE} 0 g BT (900) Tj ET`),
    ['fields', 'covered'],
  ],
  [
    'a field that moves over the text',
    { 10: OBJECTS[10].replace(/Rect.*\]/, `${OVER_TEXT}/MK<</BG[1]>>`) },
    ['shown', 'covered'],
  ],
  [
    'another layer that is seen at first',
    { 1: OBJECTS[1].replace('>>', '/OCProperties<</D<</BaseState/OFF>>>>>>') },
    ['pages'],
  ],
  ['what the pages draw with', { 7: OBJECTS[7].replace('22 0 R', '19 0 R') }, ['pages']],
  ['another picture on the pages', { 22: form('0 0 90 20 re f') }, ['pages']],
  [
    'an XFA form that readers show in the place of the pages',
    { 5: OBJECTS[5].replace('>>', '/XFA 30 0 R>>'), 30: stream('<x/>') },
    ['pages'],
  ],
  ['what a page does when it opens', { 3: OBJECTS[3].replace('>>', '/AA<</O<</S/JavaScript/JS(x)>>>>>>') }, ['other']],
  [
    'a script that runs when the document opens',
    { 1: OBJECTS[1].replace('>>', '/OpenAction<</S/JavaScript/JS(x)>>>>') },
    ['actions'],
  ],
  [
    'a script of the whole document',
    { 1: OBJECTS[1].replace('>>', '/Names<</JavaScript<</Names[(a)30 0 R]>>>>>>'), 30: '<</S/JavaScript/JS(x)>>' },
    ['actions', 'other'],
  ],
  [
    'the signature of the mayor for none',
    { 5: OBJECTS[5].replace('8 0 R ', ''), 11: OBJECTS[11].replace('8 0 R ', '') },
    ['signatures'],
  ],
])('%s is told for what it is', async (_, update, changes) => {
  expect((await judge(update)).changes.toSorted()).toEqual(changes.toSorted());
});

const lines = (count: number, draw: (at: number) => string) =>
  Array.from({ length: count }, (_, at) => draw(at)).join(' ');

test.each<[string, Objects]>([
  [
    'slanted strips',
    added(
      `Subtype/Stamp/${OVER_TEXT}`,
      `1 g ${lines(30, at => `${5 * at - 25} 0 m ${5 * at} 20 l ${5 * at + 5} 20 l ${5 * at - 20} 0 l f`)}`,
    ),
  ],
  [
    'thin lines side by side',
    added(`Subtype/Ink/${OVER_TEXT}`, `1 G 5 w ${lines(5, at => `0 ${4 * at + 2} m 90 ${4 * at + 2} l S`)}`),
  ],
  [
    'many small boxes before a large one',
    added(`Subtype/Stamp/${OVER_TEXT}`, `1 g ${'0 0 3 3 re f '.repeat(25_000)} 0 0 90 20 re f`),
  ],
  ['paint that is hardly transparent', added(`Subtype/Stamp/${OVER_TEXT}`, `/G gs ${WHITE}`, '/ca 0.97')],
  ['transparent paint in layers', added(`Subtype/Stamp/${OVER_TEXT}`, `/G gs ${`${WHITE} `.repeat(6)}`, '/ca 0.6')],
  ['paint that only brightens', added(`Subtype/Stamp/${OVER_TEXT}`, `/G gs ${WHITE}`, '/BM/Screen')],
  ['paint through a mask', added(`Subtype/Stamp/${OVER_TEXT}`, `/G gs ${WHITE}`, '/SMask<</S/Luminosity/G 13 0 R>>')],
  ['a black marker', added(`Subtype/Highlight/${OVER_TEXT}`, '0 g 0 0 90 20 re f')],
  ['white letters', added(`Subtype/Stamp/${OVER_TEXT}`, '1 g BT /F 40 Tf -9 -5 Td (MMM) Tj 9 0 Td (MMM) Tj ET')],
  [
    'a stencil',
    {
      ...added(`Subtype/Stamp/${OVER_TEXT}/AP<</N 32 0 R>>`),
      32: form('1 g 90 0 0 20 0 0 cm /S Do').replace('/BBox', '/Resources<</XObject<</S 33 0 R>>>>/BBox'),
      33: stream('\0', '/Subtype/Image/ImageMask true/Width 1/Height 1'),
    },
  ],
  ['what is only printed', added(`Subtype/Stamp/F 36/${OVER_TEXT}`, WHITE)],
  ['a thick line that readers draw', added(`Subtype/Line/${OVER_TEXT}/L[15 157 105 157]/C[1 1 1]/BS<</W 25>>`)],
])('a comment covers the text with %s', async (_, update) => {
  expect((await judge(update)).changes.toSorted()).toEqual(['comments', 'covered']);
});

test('a comment that was signed over the text hides nothing once another one stands beside it in the list', async () => {
  const label = `<</Type/Annot/Subtype/FreeText/${OVER_TEXT}/AP<</N 21 0 R>>>>`;
  const listed = { ...OBJECTS, 11: `[8 0 R 9 0 R 10 0 R ${label}]`, 21: form(WHITE) };
  const signed = write(listed);
  const note = '<</Type/Annot/Subtype/Text/Rect[110 50 130 70]/Contents(Read)>>';
  const file = write({ 11: `[8 0 R 9 0 R 10 0 R ${label} 30 0 R]`, 30: note }, { before: signed });
  expect((await changesAfter(file, signed.length)).changes).toEqual(['comments']);
});

test('comments that each hide too little cover the text together', async () => {
  const strip = (at: number) =>
    `<</Type/Annot/Subtype/Ink/Rect[15 ${145 + 4 * at} 105 ${149 + 4 * at}]/AP<</N 31 0 R>>>>`;
  const strips = Object.fromEntries([0, 1, 2, 3, 4, 5].map(at => [40 + at, strip(at)]));
  const update = { 11: '[8 0 R 9 0 R 10 0 R 40 0 R 41 0 R 42 0 R 43 0 R 44 0 R 45 0 R]', 31: form(WHITE), ...strips };
  expect((await judge(update)).changes.toSorted()).toEqual(['comments', 'covered']);
});

test.each<[string, Objects]>([
  ['the picture of a signature at another place', { 8: OBJECTS[8].replace('10 10 90 30', '110 50 190 70') }],
  ['another picture of a signature', { 13: form('0 0 90 20 re f') }],
  [
    'other words for an answer that was never drawn',
    { 10: OBJECTS[10].replace('>>', '/AP<</N 31 0 R>>>>'), 31: added('', 'BT /F 9 Tf (Eve) Tj ET')[31] as string },
  ],
])('who shows %s is found out', async (_, update) => {
  expect((await judge(update)).changes).toEqual(['shown']);
});

test.each<[string, (said: string) => string, string[]]>([
  ['other words', said => `BT /F 9 Tf (${said}) Tj ET`, ['shown']],
  ['nothing any more', () => '', ['shown']],
  ['the same words, drawn anew', () => 'BT /F 8 Tf 1 1 Td (Ada) Tj ET', ['fields']],
])('a field that shows %s for the same answer', async (_, look, changes) => {
  const answer = '<</Type/Annot/Subtype/Widget/FT/Tx/T(First)/V(Eve)/Rect[110 80 190 99]/AP<</N 30 0 R>>>>';
  const drawn = (data: string) => form(data).replace('/BBox', '/Resources 7 0 R/BBox');
  const signed = write({ ...OBJECTS, 9: answer, 30: drawn('BT /F 9 Tf (Ada) Tj ET') });
  const file = write({ 30: drawn(look('Eve')) }, { before: signed });
  expect((await changesAfter(file, signed.length)).changes).toEqual(changes);
});

test.each([
  ['the dots of the line on which people sign', 'Mayor: ..............', true],
  ['the strokes of that line', 'Mayor: _ _ _ _ _ _ _', true],
  ['the minus of a number', 'Balance: -', false],
])('a signature may hide %s: %s', async (_, line, isHarmless) => {
  const signed = write({ ...OBJECTS, 6: stream(`BT /F 20 Tf 20 150 Td (${line}) Tj ET`) });
  const file = write(seen('92 145 180 170'), { before: signed });
  expect((await changesAfter(file, signed.length)).harmless).toBe(isHarmless);
});

const answered = { 10: OBJECTS[10].replace('Ada', 'Eve') };
const commented = added('Subtype/FreeText/Rect[110 50 190 70]', WHITE);
test.each<[CertificationLevel, string, Objects, boolean]>([
  [1, 'an answer', answered, false],
  [2, 'an answer', answered, true],
  [2, 'a further signature', seen('110 50 190 70'), true],
  [2, 'a comment', commented, false],
  [2, 'a field', added('Subtype/Widget/FT/Tx/T(Sum)/Rect[110 50 190 70]'), false],
  [2, 'a script', { 1: OBJECTS[1].replace('>>', '/OpenAction<</S/JavaScript/JS(x)>>>>') }, false],
  [3, 'a comment', commented, true],
  [3, 'another page', { 4: OBJECTS[4].replace('>>', '/Rotate 90>>') }, false],
])('who certifies by level %i has to do with %s', async (level, _, update, isAllowed) => {
  expect((await judge(update, level)).changes.includes('forbidden')).toBe(!isAllowed);
});

test.each([
  ['/Action/All', false],
  ['/Action/Include/Fields[(Name)]', false],
  ['/Action/Include/Fields[(Sum)]', true],
  ['/Action/Exclude/Fields[(Name)]', true],
  ['/Action/Exclude/Fields[(Sum)]', false],
])('a signature that locks %s', async (lock, isAllowed) => {
  const locks = `/Reference[<</TransformMethod/FieldMDP/TransformParams<<${lock}>>>>]`;
  const sized = (length: number) =>
    write({ ...OBJECTS, 14: OBJECTS[14].replace('99 9]', `99 ${String(length - 99).padStart(9, '0')}]${locks}`) });
  const signed = sized(sized(99).length);
  const file = write(answered, { before: signed });
  expect((await changesAfter(file, signed.length)).changes).toEqual(isAllowed ? ['form'] : ['form', 'forbidden']);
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
  expect((await changesAfter(update, signed.length)).changes).toEqual(['fields']);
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
