import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import type { Standard } from '../../metadata/standard';
import { openPdf } from '../../pdf/openPdf';
import { deflate } from '../../pdf/streams/deflate';
import { findBroken } from '../findBroken';
import { inspect } from '../inspection/inspection';
import { signatureRules } from './signatureRules';

type Objects = Record<string, string>;
const stream = (data: string) => `<<>> stream ${data}`;

async function clausesOf(objects: Objects, standard: Standard) {
  const doc = await openPdf(handmade('A', { Atext: stream(''), ...objects }));
  return findBroken(inspect(doc), standard).map(({ clause }) => clause);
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

const drawing = (resources: string, content: string, more: Objects = {}) => ({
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

test.each<[string, Objects, Partial<Record<Standard, string[]>>]>([
  [
    'a font that the resources lack',
    drawing('', 'BT /Lost 9 Tf ET'),
    { 'A-1b': ['6.2.10'], 'A-2b': ['6.2.2'], 'A-3b': ['6.2.2'], 'A-4': ['6.2.2'] },
  ],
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
