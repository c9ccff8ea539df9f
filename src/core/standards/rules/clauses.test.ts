import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { findBroken } from '../findBroken';
import { inspect } from '../inspection/inspection';
import type { Standard } from '../standard';

const stream = (data: string) => `<<>> stream ${data}`;
const clausesOf = async (objects: Record<string, string>, standard: Standard) =>
  findBroken(inspect(await openPdf(handmade('A', { Atext: stream(''), ...objects }))), standard).map(
    ({ clause }) => clause,
  );

/** What a document breaks that an empty one doesn't. */
async function broken(objects: Record<string, string>, standard: Standard) {
  const clauses = await clausesOf(objects, standard);
  for (const clause of await clausesOf({}, standard)) {
    if (clauses.includes(clause)) clauses.splice(clauses.indexOf(clause), 1);
  }
  return [...new Set(clauses)];
}

const drawing = (resources: string, content: string) => ({ A: `/Resources<<${resources}>>`, Atext: stream(content) });
const annot = (entries: string) => ({
  A: '/Annots[@note]',
  note: `<</Type/Annot/Rect[0 0 9 9]/F 4${entries}>>`,
  look: '<</Subtype/Form/BBox[0 0 9 9]/Resources<<>>>> stream ',
});
const many = (count: number, of: (n: number) => string) => Array.from({ length: count }, (_, n) => of(n)).join(' ');

test.each<[string, Standard, Record<string, string>, string[]]>([
  ['requirements', 'A-2b', { catalog: '/Requirements[<</S/EnableJavaScripts>>]' }, ['6.11']],
  ['requirements', 'A-4', { catalog: '/Requirements[<</S/EnableJavaScripts>>]' }, ['6.12']],
  ['requirements', 'A-1b', { catalog: '/Requirements[<</S/EnableJavaScripts>>]' }, []],
  ['alternate', 'A-2b', { catalog: '/Names<</AlternatePresentations<</Names[]>>>>' }, ['6.10']],
  ['steps', 'A-3b', { A: '/PresSteps<</Type/NavNode>>' }, ['6.10']],
  ['steps', 'A-4', { A: '/PresSteps<</Type/NavNode>>' }, ['6.11']],
  [
    'docmdp',
    'A-2b',
    { catalog: '/Perms<</DocMDP<</Type/Sig/Reference[<</Type/SigRef/TransformMethod/DocMDP/DigestMethod/SHA1>>]>>>>' },
    ['6.1.12'],
  ],
  ['crypt identity', 'A-2b', { A: '/PieceInfo @x', x: '<</Filter/Crypt/DecodeParms<</Name/Identity>>>> stream a' }, []],
  [
    'crypt other',
    'A-2b',
    { A: '/PieceInfo @x', x: '<</Filter/Crypt/DecodeParms<</Name/Std>>>> stream a' },
    ['6.1.7.2'],
  ],
  ['unknown filter', 'A-2b', { A: '/PieceInfo @x', x: '<</Filter/Brotli>> stream a' }, ['6.1.7.2']],
  ['unknown filter', 'A-4', { A: '/PieceInfo @x', x: '<</Filter/Brotli>> stream a' }, ['6.1.6.2']],
  ['large dictionary', 'A-1b', { A: '/PieceInfo @x', x: `<<${many(4096, n => `/K${n} 0`)}>>` }, ['6.1.12']],
  ['large list', 'A-1b', { A: '/PieceInfo @x', x: `<</L[${many(8191, () => '0 ')}]>>` }, []],
  ['large list', 'A-1b', { A: '/PieceInfo @x', x: `<</L[${many(8192, () => '0 ')}]>>` }, ['6.1.12']],
  ['content integer', 'A-2b', drawing('', '2147483648 0 m 9 9 l n'), ['6.1.13']],
  ['content integer', 'A-4', drawing('', '2147483648 0 m 9 9 l n'), []],
  ['content name', 'A-2b', drawing('', `/${'n'.repeat(128)} BMC EMC`), ['6.1.13']],
  ['tiny real', 'A-2b', { A: `/PieceInfo<</L .${'0'.repeat(40)}1>>` }, ['6.1.13']],
  [
    'ps xobject',
    'A-1b',
    { ...drawing('/XObject<</X @x>>', '/X Do'), x: '<</Type/XObject/Subtype/PS>> stream 1' },
    ['6.2.7'],
  ],
  [
    'ps xobject',
    'A-2b',
    { ...drawing('/XObject<</X @x>>', '/X Do'), x: '<</Type/XObject/Subtype/PS>> stream 1' },
    ['6.2.9.3'],
  ],
  ['C', 'A-1b', annot('/Subtype/Text/C[1 0 0]/AP<</N @look>>'), ['6.5.3']],
  ['IC', 'A-1b', annot('/Subtype/Square/IC[1 0 0]/AP<</N @look>>'), ['6.5.3']],
  ['C', 'A-2b', annot('/Subtype/Text/C[1 0 0]/AP<</N @look>>'), []],
  [
    'zero widget',
    'A-1b',
    { A: '/Annots[@note]', note: '<</Type/Annot/Subtype/Widget/F 4/FT/Sig/T(a)/Rect[0 0 0 0]>>' },
    ['6.9'],
  ],
  [
    'zero widget',
    'A-2b',
    { A: '/Annots[@note]', note: '<</Type/Annot/Subtype/Widget/F 4/FT/Sig/T(a)/Rect[0 0 0 0]>>' },
    [],
  ],
  ['embedded key', 'A-1b', { catalog: '/Names<</EmbeddedFiles<</Names[]>>>>' }, ['6.1.11']],
  ['embedded EF', 'A-1b', { catalog: '/PieceInfo<</F<</Type/Filespec/F(a)/EF<<>>>>>>' }, ['6.1.11']],
  [
    'embedded EF in kid',
    'A-1b',
    {
      catalog: '/Names<</EmbeddedFiles<</Kids[@k]>>>>',
      k: '<</Limits[(a)(a)]/Names[(a)<</Type/Filespec/F(a)/EF<</F @f>>>>]>>',
      f: stream('a'),
    },
    ['6.1.11'],
  ],
  ['4f without', 'A-4f', {}, ['6.9']],
  ['HTO', 'A-4', drawing('/ExtGState<</S<</HTO[1 1]>>>>', '/S gs'), ['6.2.5']],
  ['HTP', 'A-4', drawing('/ExtGState<</S<</HTP[1 1]>>>>', '/S gs'), ['6.2.5']],
  [
    'TR in pattern',
    'A-2b',
    {
      ...drawing('/Pattern<</P @p>>', '/Pattern cs /P scn 0 0 9 9 re f'),
      p: '<</PatternType 2/Shading<</ShadingType 2/ColorSpace[/CalGray<</WhitePoint[1 1 1]>>]/Coords[0 0 9 9]/Function<</FunctionType 2/Domain[0 1]/N 1>>>>/ExtGState<</TR/Identity>>>>',
    },
    ['6.2.5'],
  ],
  [
    'TR in soft mask',
    'A-2b',
    {
      ...drawing('/ExtGState<</S<</SMask<</S/Luminosity/G @g>>>>>>', '/S gs'),
      g: '<</Subtype/Form/BBox[0 0 9 9]/Group<</S/Transparency/CS[/CalGray<</WhitePoint[1 1 1]>>]>>/Resources<</ExtGState<</T<</TR/Identity>>>>>>>> stream /T gs',
    },
    ['6.2.10', '6.2.5'],
  ],
  [
    'AS second',
    'A-2b',
    {
      catalog: '/OCProperties<</OCGs[@l]/D<</Name(a)/Order[@l]>>/Configs[<</Name(b)/AS[]>>]>>',
      l: '<</Type/OCG/Name(l)>>',
    },
    ['6.9'],
  ],
  [
    'Order nested',
    'A-2b',
    {
      catalog: '/OCProperties<</OCGs[@l @m]/D<</Name(a)/Order[@l[(x)@m]]>>>>',
      l: '<</Type/OCG/Name(l)>>',
      m: '<</Type/OCG/Name(m)>>',
    },
    [],
  ],
  ['page AA', 'A-2b', { A: '/AA<</O<</S/URI/URI(a)>>>>' }, ['6.5.2']],
  ['AA empty', 'A-2b', { A: '/AA<<>>' }, ['6.5.2']],
  [
    'outline action',
    'A-2b',
    { catalog: '/Outlines @o', o: '<</First @i/Last @i/Count 1>>', i: '<</Title(a)/Parent @o/A<</S/Launch/F(a)>>>>' },
    ['6.5.1'],
  ],
  [
    'next',
    'A-2b',
    annot('/Subtype/Link/A<</S/GoTo/D[0 /Fit]/Next[<</S/URI/URI(a)/Next<</S/Hide/T(a)>>>>]>>'),
    ['6.5.1'],
  ],
  [
    'filtered part',
    'A-1b',
    { A: '/Metadata @x', x: '<</Type/Metadata/Subtype/XML/Filter/ASCIIHexDecode>> stream 3c613e3c2f613e>' },
    ['6.7.2'],
  ],
  [
    'lzw array in objectref',
    'A-2b',
    { A: '/PieceInfo @x', x: '<</Filter @f>> stream a', f: '[/LZWDecode]' },
    ['6.1.7.2'],
  ],
  ['inline lzw', 'A-1b', drawing('', 'BI /W 1 /H 1 /BPC 1 /IM true /F[/AHx/LZW] ID 80> EI'), ['6.1.10']],
  [
    'inline in form',
    'A-2b',
    {
      ...drawing('/XObject<</X @x>>', '/X Do'),
      x: '<</Subtype/Form/BBox[0 0 9 9]/Resources<<>>>> stream BI /W 1 /H 1 /BPC 1 /IM true /F/LZW ID 80> EI',
    },
    ['6.1.10'],
  ],
  ['operator in BX', 'A-2b', drawing('', 'BX 1 foo EX'), ['6.2.2']],
  [
    'annot group',
    'A-1b',
    {
      ...annot('/Subtype/Stamp/AP<</N @veil>>'),
      veil: '<</Subtype/Form/BBox[0 0 9 9]/Resources<<>>/Group<</S/Transparency>>>> stream ',
    },
    ['6.4'],
  ],
  [
    'image ColorSpace cmyk in unseen',
    'A-2b',
    {
      ...drawing('/XObject<</X @x>>', '/X Do'),
      x: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceCMYK>> stream aaaa',
    },
    ['6.2.4.3'],
  ],
  ['popup hidden', 'A-2b', annot('/Subtype/Popup/F 2'), ['6.3.2']],
  [
    'PrinterMark tag',
    'UA-1',
    {
      catalog: '/StructTreeRoot<</K @t>>',
      t: '<</S/Annot/K<</Type/OBJR/Obj @note>>>>',
      ...annot('/Subtype/PrinterMark'),
    },
    ['7.18.8'],
  ],
  ['Circular roles', 'UA-1', { catalog: '/StructTreeRoot<</K @t/RoleMap<</A/B/B/A>>>>', t: '<</S/A>>' }, []],
])('%s: %s', async (_, standard, objects, clauses) => {
  expect(await broken(objects, standard)).toEqual(clauses);
});
