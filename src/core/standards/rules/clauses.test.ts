import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import type { Standard } from '../../metadata/standard';
import { openPdf } from '../../pdf/openPdf';
import { deflate } from '../../pdf/streams/deflate';
import { findBroken } from '../findBroken';
import { inspect } from '../inspection/inspection';
import { fileRules } from './fileRules';
import { signatureRules } from './signatureRules';

type Objects = Record<string, string>;
const stream = (data: string) => `<<>> stream ${data}`;

async function clausesOf(objects: Objects, standard: Standard) {
  const doc = await openPdf(handmade('A', { Atext: stream(''), ...objects }));
  return findBroken(inspect(doc), standard).flatMap(({ clause, isDoubtful }) => (isDoubtful ? [] : clause));
}

/** What a document breaks that an empty one doesn't. */
async function broken(objects: Objects, standard: Standard) {
  const clauses = await clausesOf(objects, standard);
  for (const clause of await clausesOf({}, standard)) {
    if (clauses.includes(clause)) clauses.splice(clauses.indexOf(clause), 1);
  }
  return [...new Set(clauses)];
}

async function brokenIn(objects: Objects, standards: Partial<Record<Standard, string[]>>) {
  const names = Object.keys(standards) as Standard[];
  return Object.fromEntries(
    await Promise.all(names.map(async standard => [standard, await broken(objects, standard)])),
  );
}

const drawing = (resources: string, content: string, more: Objects = {}): Objects => ({
  A: `/Resources<<${resources}>>`,
  Atext: stream(content),
  ...more,
});
const withNote = (entries: string, more: Objects = {}) => ({
  A: '/Annots[@note]',
  note: `<</Type/Annot/Rect[0 0 9 9]/F 4${entries}>>`,
  look: `<<${FORM}>> stream `,
  ...more,
});
const holding = (object: string) => ({ A: '/PieceInfo @held', held: object });
const repeated = (count: number, of: (n: number) => string) => Array.from({ length: count }, (_, n) => of(n)).join(' ');

const FORM = '/Subtype/Form/BBox[0 0 9 9]/Resources<<>>';
const CALIBRATED = '[/CalRGB<</WhitePoint[1 1 1]>>]';
const IMAGE = `/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace${CALIBRATED}`;
const RED = '1 0 0 rg 0 0 9 9 re f';
const TILING = '/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 9 9]/XStep 9/YStep 9';
const tint = (end: string) => `<</FunctionType 2/Domain[0 1]/C0[0 0 0]/C1[${end}]/N 1>>`;
const SLIDES = { catalog: '/Names<</AlternatePresentations<</Names[]>>>>' };
const DEMANDING = { catalog: '/Requirements[<</S/EnableJavaScripts>>]' };
const FIELD = withNote('/Subtype/Widget/FT/Sig/T(a)', {
  note: '<</Type/Annot/Subtype/Widget/F 4/FT/Sig/T(a)/Rect[0 0 0 0]>>',
});
const POSTSCRIPT = drawing('/XObject<</X @x>>', '/X Do', { x: '<</Subtype/PS>> stream showpage' });
const layers = (more: string) => ({
  catalog: `/OCProperties<</OCGs[@l]/D<</Name(a)>>/Configs[<<${more}>>]>>`,
  l: '<</Type/OCG/Name(l)>>',
});
const letter = (resources: string, glyph: string) =>
  drawing('/Font<</T @t>>', 'BT /T 9 Tf 3 Tr (a) Tj ET', {
    t: `<</Type/Font/Subtype/Type3/FontBBox[0 0 9 9]/FontMatrix[1 0 0 1 0 0]/CharProcs<</a @g>>
      /Encoding<</Differences[97/a]>>/FirstChar 97/LastChar 97/Widths[9]/Resources<<${resources}>>>>`,
    g: stream(`9 0 d0 ${glyph}`),
  });

const withTag = (tag: string, more = '') => ({ catalog: `/StructTreeRoot<</K ${tag}${more}>>` });
const privateLetter = (tag: string) => ({
  ...letter('', ''),
  ...withTag(tag),
  Atext: stream('/Lbl<</MCID 0>>BDC BT /T 9 Tf 3 Tr (a) Tj ET EMC'),
  t: `${letter('', '').t?.slice(0, -2)}/ToUnicode @u>>`,
  u: stream('1 beginbfchar <61> <F0B7> endbfchar'),
});
const described = (info: string, properties: string) => ({
  info,
  catalog: '/Metadata @xmp',
  xmp: stream(`<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
    <rdf:Description xmlns:xmp="http://ns.adobe.com/xap/1.0/" xmlns:pdfaid="http://www.aiim.org/pdfa/ns/id/">
    ${properties}</rdf:Description></rdf:RDF></x:xmpmeta>`),
});

test.each<[string, Objects, Partial<Record<Standard, string[]>>]>([
  ['tags without a language', withTag('<</S/P>>'), { 'A-1a': [], 'A-2a': [] }],
  ['a country in digits', { catalog: '/Lang(en-12)' }, { 'A-1a': ['6.8.4'], 'A-2a': ['6.7.4'], 'A-2u': [] }],
  ['a region in digits', { catalog: '/Lang(es-419)' }, { 'A-1a': ['6.8.4'], 'A-2a': [] }],
  [
    'a standard type that stands for itself',
    withTag('<</S/P>>', '/RoleMap<</P/P>>'),
    { 'A-1a': [], 'A-2a': ['6.7.3.4'], 'UA-1': ['7.1'] },
  ],
  ['a letter that only its font knows', privateLetter('<</S/P>>'), { 'A-2a': ['6.2.11.7.3'], 'A-2u': [] }],
  [
    'the same with a text in the tag around it',
    privateLetter('<</S/L/ActualText(-)/K<</S/Lbl/Pg @A/K 0>>>>'),
    { 'A-2a': [] },
  ],
  [
    'a date without a zone',
    described('/CreationDate(D:20260310171921)', '<xmp:CreateDate>2026-03-10T17:19:21</xmp:CreateDate>'),
    { 'A-1b': [] },
  ],
  [
    'a date as LibreOffice writes it',
    described("/CreationDate(D:20260310171921Z')", '<xmp:CreateDate>2026-03-10T17:19:21Z</xmp:CreateDate>'),
    { 'A-1b': [] },
  ],
  [
    'a date as other formats have it',
    described('/CreationDate(2026-03-10T17:19:21Z)', '<xmp:CreateDate>2026-03-10T17:19:21Z</xmp:CreateDate>'),
    { 'A-1b': ['6.7.3'], 'A-2b': [] },
  ],
  [
    'an empty program beside another',
    described('/Creator()', '<xmp:CreatorTool>A</xmp:CreatorTool>'),
    { 'A-1b': ['6.7.3'] },
  ],
  ['a title that is no text', described('/Title/Avis', ''), { 'A-1b': ['6.7.3'], 'A-2b': [] }],
  ['a scene', withNote('/Subtype/3D/AP<</N @look>>'), { 'A-3b': ['6.3.1'], 'A-4f': ['6.3.1'], 'A-4e': [] }],
  [
    'what happens on a link that is not called an annotation',
    { A: '/Annots[@web]', web: '<</Subtype/Link/F 4/Rect[0 0 9 9]/AA<</PO<</S/GoTo/D[@A/Fit]>>>>>>' },
    { 'A-4': [] },
  ],
  [
    'a font that the resources lack',
    drawing('', 'BT /Lost 9 Tf ET'),
    { 'A-1b': ['6.2.10'], 'A-2b': ['6.2.2'], 'A-3b': ['6.2.2'], 'A-4': ['6.2.2'] },
  ],
  ['a layer that they lack', drawing('', '/OC/Lost BDC EMC'), { 'A-2b': [], 'A-4': ['6.2.2'] }],
  ['a sign in place of a number', drawing('', '-. 0 m n'), { 'A-1b': ['6.2.10'], 'A-2b': ['6.2.2'], 'A-4': [] }],
  ['a sign behind a comment with a parenthesis', drawing('', '% (\n-. 0 m n'), { 'A-2b': ['6.2.2'] }],
  ['signs of a text', drawing('/Font<</F @font>>', 'BT /F 9 Tf 3 Tr [(a\\) - b) -5 (.)] TJ ET'), { 'A-2b': [] }],
  ['a slide show', SLIDES, { 'A-1b': [], 'A-2b': ['6.10'], 'A-4': ['6.11'] }],
  ['a page in steps', { A: '/PresSteps<<>>' }, { 'A-1b': [], 'A-3b': ['6.10'], 'A-4': ['6.11'] }],
  ['something asked of readers', DEMANDING, { 'A-1b': [], 'A-2b': ['6.11'], 'A-4': ['6.12'] }],
  [
    'a digest in what limits changes',
    { catalog: '/Perms<</DocMDP<</Type/Sig/Reference[<</DigestMethod/SHA1>>]>>>>' },
    { 'A-2b': ['6.1.12'] },
  ],
  ['an unknown filter', holding('<</Filter/Brotli>> stream a'), { 'A-2b': ['6.1.7.2'], 'A-4': ['6.1.6.2'] }],
  ['a filter that does nothing', holding('<</Filter/Crypt>> stream a'), { 'A-2b': [] }],
  ['a large dictionary', holding(`<<${repeated(4096, n => `/K${n} 0`)}>>`), { 'A-1b': ['6.1.12'], 'A-2b': [] }],
  ['a list of that length', holding(`[${repeated(4096, () => '0')}]`), { 'A-1b': [] }],
  ['next to nothing', holding(`[.${'0'.repeat(40)}1]`), { 'A-1b': [], 'A-2b': ['6.1.13'], 'A-4': [] }],
  ['a huge number in a page', drawing('', '2147483648 0 m n'), { 'A-2b': ['6.1.13'], 'A-4': [] }],
  ['a large number with a point', drawing('', '40000.0 0 m n'), { 'A-1b': ['6.1.12'], 'A-2b': [] }],
  ['a large number without', drawing('', '20000.0 40000 m n'), { 'A-1b': [] }],
  ['a long name in a page', drawing('', `/${'n'.repeat(128)} BMC EMC`), { 'A-2b': ['6.1.13'], 'A-4': [] }],
  [
    'a role in an old alphabet',
    { catalog: '/StructTreeRoot<</RoleMap<</#DCberschrift/H1>>>>' },
    { 'A-1b': [], 'A-2b': ['6.1.8'] },
  ],
  ['a drawing in PostScript', POSTSCRIPT, { 'A-1b': ['6.2.7'], 'A-2b': ['6.2.9.3'], 'X-4': ['ISO 15930-7'] }],
  ['a comment in a colour', withNote('/Subtype/Text/C[1 0 0]/AP<</N @look>>'), { 'A-1b': ['6.5.3'], 'A-2b': [] }],
  ['a field without room or picture', FIELD, { 'A-1b': ['6.9'], 'A-2b': [] }],
  ['a list of no files', { catalog: '/Names<</EmbeddedFiles<<>>>>' }, { 'A-1b': ['6.1.11'], 'A-2b': [] }],
  ['a second view that changes', layers('/Name(b)/AS[]'), { 'A-2b': ['6.9'], 'A-4': ['6.10'] }],
  ['a second view of the same name', layers('/Name(a)'), { 'A-2b': ['6.9'], 'A-4': ['6.10'] }],
  [
    'red in a tiling',
    drawing('/Pattern<</P @p>>', '/Pattern CS /P SCN 0 0 9 9 re S', {
      p: `<<${TILING}/Resources<<>>>> stream ${RED}`,
    }),
    { 'A-1b': ['6.2.3.3'], 'A-2b': ['6.2.4.3'] },
  ],
  ['red in a letter', letter('', RED), { 'A-2b': ['6.2.4.3'] }],
  [
    'red in a comment',
    withNote('/Subtype/Stamp/AP<</N @red>>', { red: `<<${FORM}>> stream ${RED}` }),
    {
      'A-2b': ['6.2.4.3'],
    },
  ],
  ['red that nothing is painted in', drawing('', '1 0 0 rg 0 0 9 9 re n'), { 'A-2b': [] }],
  [
    'red that a page describes, but not its form',
    drawing(`/ColorSpace<</DefaultRGB ${CALIBRATED}>>/XObject<</X @x>>`, `${RED} /X Do`, {
      x: `<<${FORM}>> stream ${RED}`,
    }),
    { 'A-2b': ['6.2.4.3'] },
  ],
  [
    'an ink with two looks',
    drawing(
      `/ColorSpace<</C[/Separation/Rot ${CALIBRATED} ${tint('1 1 1')}]/D[/Separation/Rot ${CALIBRATED} ${tint('1 0 0')}]>>`,
      '/C cs 1 scn 0 0 9 9 re f /D cs 1 scn 0 0 9 9 re f',
    ),
    { 'A-1b': [], 'A-2b': ['6.2.4.4'] },
  ],
  ['a veil in a letter', letter('/ExtGState<</S<</ca .5>>>>', '/S gs'), { 'A-1b': ['6.4'], 'A-2b': ['6.2.10'] }],
  [
    'a smoothed stencil of a picture',
    drawing('/XObject<</I @i>>', '/I Do', {
      i: `<<${IMAGE}/Mask @m>> stream aaa`,
      m: '<</Subtype/Image/Width 1/Height 1/ImageMask true/Interpolate true>> stream a',
    }),
    { 'A-1b': ['6.2.4'], 'A-2b': ['6.2.8.1'] },
  ],
  [
    'an action after another',
    withNote('/Subtype/Link/A<</S/GoTo/D[0/Fit]/Next[<</S/URI/URI(a)/Next<</S/Hide/T(a)>>>>]>>'),
    { 'A-1b': ['6.6.1'], 'A-2b': ['6.5.1'], 'A-4': ['6.6.1'] },
  ],
  [
    'a printer’s mark that is read aloud',
    withNote('/Subtype/PrinterMark', {
      A: '/Annots[@note]/Tabs/S',
      catalog: '/Lang(fr)/StructTreeRoot<</K @t>>',
      t: '<</S/Annot/K<</Type/OBJR/Obj @note>>>>',
    }),
    { 'UA-1': ['7.18.8'] },
  ],
  ['a film that nothing describes', holding('<</Type/MediaClip/S/MCD/CT(video/mp4)>>'), { 'UA-1': ['7.18.6.2'] }],
])('%s', async (_, objects, expected) => {
  expect(await brokenIn(objects, expected)).toEqual(expected);
});

test.each([
  ['no letter', '', false],
  ['an empty letter', '<pdfaid:conformance/>', true],
  ['the letter of engineers', '<pdfaid:conformance>E</pdfaid:conformance>', false],
])('an archive of part 4 with %s', async (_, letter, isBroken) => {
  const objects = described('', `<pdfaid:part>4</pdfaid:part><pdfaid:rev>2020</pdfaid:rev>${letter}`);
  expect((await clausesOf(objects, 'A-4')).includes('6.7.3')).toBe(isBroken);
});

test.each([
  ['as it should be', '/ID[(a)(b)]', '1 ', []],
  ['with an empty identifier', '/ID[()<>]', '1 ', ['6.1.3']],
  ['with a wide heading in its table', '/ID[(a)(b)]', '1  ', ['6.1.4']],
])('a file that is written %s', async (_, id, heading, expected) => {
  const text = Buffer.from(handmade('A')).toString('latin1');
  const changed = text
    .replace('%PDF-1.7\n', '%PDF-1.7\n%\xff\xff\xff\xff\n')
    .replace(/(?<=\n)\d{10}(?= 00000 n)/g, offset => String(Number(offset) + 6).padStart(10, '0'))
    .replace(/(?<=startxref\n)\d+/, offset => String(Number(offset) + 6))
    .replace(/xref\n0 (\d+)\n(.*\n)/, (_, count, first) => `xref\n0 1\n${first}${heading}${count - 1}\n`)
    .replace('/Root', `${id}/Root`);
  const file = Uint8Array.from(Buffer.from(changed, 'latin1'));
  const seen = inspect(await openPdf(file), { file });
  const found = fileRules.flatMap(rules => rules.check(seen, 'A-2b'));
  expect(found.map(({ clause }) => clause)).toEqual(expected);
});

/** Metadata may be packed. */
async function archive(part: number) {
  const packed = Buffer.from(await deflate(Buffer.from(`<pdfaid:part>${part}<`))).toString('latin1');
  return `%PDF-1.7 <</Subtype/XML/Filter/FlateDecode>>\nstream\n${packed}\nendstream`;
}

test.each<[string, string | number, Partial<Record<Standard, string[]>>]>([
  ['a text', 'A', { 'A-1b': ['6.1.11'], 'A-2b': ['6.8'], 'A-3b': [], 'A-4': ['6.9'], 'A-4f': [] }],
  ['an archive of part 2', 2, { 'A-2b': [], 'A-4': [] }],
  ['an archive of part 3', 3, { 'A-2b': ['6.8'], 'A-3b': [], 'A-4': ['6.9'] }],
])('a document with %s attached', async (_, content, expected) => {
  const file = typeof content === 'number' ? await archive(content) : content;
  const objects = {
    catalog: '/Names<</EmbeddedFiles<</Kids[<</Names[(a)@spec]>>]>>>>/AF[@spec]',
    spec: '<</Type/Filespec/F(a)/UF(a)/AFRelationship/Data/EF<</F @file>>>>',
    file: `<</Subtype/application#2Fpdf/Filter/ASCIIHexDecode>> stream ${Buffer.from(file, 'latin1').toString('hex')}>`,
  };
  expect(await brokenIn(objects, expected)).toEqual(expected);
});

test.each([
  ['all of the file', 0, []],
  ['all but its last lines', 30, ['6.4.3']],
])('a signature that covers %s', async (_, left, expected) => {
  const objects = {
    Atext: stream(''),
    catalog: '/AcroForm<</Fields[@field]>>',
    field: '<</FT/Sig/T(a)/V<</ByteRange[0 1111 2222 3333]/Contents<00ff>>>>>',
  };
  const text = Buffer.from(handmade('A', objects)).toString('latin1');
  const [start, end] = [text.indexOf('<00ff>'), text.indexOf('<00ff>') + 6];
  const range = [start, end, text.length - end - left].map(number => String(number).padStart(4, '0')).join(' ');
  const file = Uint8Array.from(Buffer.from(text.replace('1111 2222 3333', range), 'latin1'));
  const seen = inspect(await openPdf(file), { file });
  const found = signatureRules.flatMap(rules => rules.check(seen, 'A-2b'));
  expect(found.map(({ clause }) => clause)).toEqual(expected);
});
