import { expect, test } from 'vitest';
import { latin1, latin1Bytes } from '../../pdf/strings';
import type { ExportStructure, PageItem, ParagraphBlock, StructuredPage } from '../structure/exportStructure';
import { pagesToRtf } from './pagesToRtf';
import { rtfEscape } from './rtfText';

test.each([
  ['Été à 5 €', '\\u201?t\\u233? \\u224? 5 \\u8364?'],
  ['C:\\{a}', 'C:\\\\\\{a\\}'],
  ['a\tb\nc\x01\x1b\x7fd\u00ade', 'a\\tab b\\line cd\\-e'],
  ['\ufb01 😀', '\\u-1279? \\u-10179?\\u-8704?'],
  // Half a character.
  ['a\ud83db', 'ab'],
])('%j is written in ASCII', (text, rtf) => {
  expect(rtfEscape(text)).toBe(rtf);
});

const block = (text: string, more: Partial<ParagraphBlock> = {}): ParagraphBlock => ({
  runs: [{ text }],
  size: 12,
  bold: false,
  ...more,
});
const text = (...paragraphs: ParagraphBlock[]): PageItem => ({ kind: 'text', paragraphs });
const page = (more: Partial<StructuredPage>): StructuredPage => ({
  width: 595.3,
  height: 841.9,
  columns: [{ left: 56.7, right: 538.6 }],
  top: 774.5,
  bottom: 67.4,
  items: [],
  ...more,
});
const written = (structure: Partial<ExportStructure>) =>
  latin1(
    pagesToRtf(
      {
        header: [],
        footer: [],
        headerPictures: [],
        headerTop: 36,
        footerBottom: 36,
        firstPage: 1,
        pitch: 1.22,
        isKerned: false,
        pages: [],
        ...structure,
      },
      'Essai',
    ),
  );
const TWO_COLUMNS = [
  { left: 56.7, right: 279.9 },
  { left: 315.3, right: 538.6 },
];

test('paragraphs keep their looks, and links only lead to the web', () => {
  const to = (link: string) => block('', { runs: [{ text: 'Voir ' }, { text: 'ici', link }] });
  const items = [
    text(
      block('', { runs: [{ text: 'Bonjour', font: 'Arial', bold: true, color: '1f4e79' }] }),
      block('Titre', { role: 'h2', size: 20, shade: '1F4E79', align: 'center' }),
      to('https://exemple.fr/"{é}\\'),
      to('javascript:alert(1)'),
    ),
  ];
  const rtf = written({ pages: [page({ items })] });
  expect(rtf).toContain('\\pard\\plain\\f1\\sl255\\slmult1 {\\f1\\fs24\\b\\cf1 Bonjour}\\par');
  expect(rtf).toContain('\\pard\\plain\\fs40\\qc\\outlinelevel1\\cbpat1 {\\f0\\fs40 Titre}\\par');
  const link = '{\\field{\\*\\fldinst{HYPERLINK "https://exemple.fr/%22%7B%C3%A9%7D%5C"}}{\\fldrslt{';
  expect(rtf).toContain(`{\\f0\\fs24 Voir }${link}{\\f0\\fs24\\cf2\\ul ici}}}}\\par`);
  expect(rtf).not.toContain('javascript');
  expect(rtf).toContain('{\\colortbl;\\red31\\green78\\blue121;\\red5\\green99\\blue193;}');
});

test('numbered items have their printed numbers', () => {
  const labels = ['1.', 'b)', '2 bis'];
  const items = [text(...labels.map(label => block('', { role: 'ol', label })))];
  expect(written({ pages: [page({ items })] }).match(/[^ ]\S*(?: bis)?(?=\}\\tab)/g)).toEqual(labels);
});

test('a section begins where columns or paper change, with the headers in each', () => {
  const header = [{ parts: ['Rapport 2023, ', { field: 'page' as const }], size: 9 }];
  const items = [text(block(''))];
  const pages = [{}, {}, { columns: TWO_COLUMNS, isBelow: true as const }, { width: 841.9, height: 595.3 }];
  const rtf = written({ header, firstPage: 12, pages: pages.map(more => page({ items, ...more })) });
  expect(rtf.match(/\\(?:sect|sbk\w+|pagebb|pgnstarts12|cols2|lndscpsxn)\b/g)?.join('')).toBe(
    '\\sbkpage\\pgnstarts12\\pagebb\\sect\\sbknone\\cols2\\sect\\sbkpage\\lndscpsxn',
  );
  expect(rtf.match(/\{\\header.*Rapport 2023, \}\{\\field\{\\\*\\fldinst PAGE\}/g)).toHaveLength(3);
});

test.each([
  [['1', '2'], '\\chftn', false],
  [['1', '1'], '\\chftn', true],
  [['*', '**'], ' *', false],
])('notes with the signs %j keep them', (marks, sign, isPerPage) => {
  const pages = marks.map(mark => {
    const note = { mark, runs: [{ text: 'Voir plus haut.' }], size: 9 };
    return page({ items: [text(block('', { runs: [{ text: mark, script: 'super', note }] }))] });
  });
  const rtf = written({ pages });
  expect(rtf).toContain(
    `{\\f0\\fs24\\super${sign}{\\footnote\\pard\\plain\\fs18\\sl228\\slmult1{\\super${sign}}{\\f0\\fs18 Voir`,
  );
  expect(rtf.includes('\\ftnrstpg')).toBe(isPerPage);
});

test('a picture beside the text keeps its place on the page, and the text its own', () => {
  const image = { rect: [100, 641.9, 200, 741.9] as const, file: latin1Bytes('\x89PNG') };
  const items: PageItem[] = [{ kind: 'image', image, place: { text: 'beside' } }, text(block('Mairie'))];
  expect(written({ pages: [page({ items })] })).toMatch(
    /\\pard\\plain \r\n\{\\shp.*\\shpleft2000\\shptop2000\\shpright4000\\shpbottom4000[\s\S]*\}\{\\f0\\fs24 Mairie\}\\par/,
  );
});

test('tables keep their widths, and pictures are no wider than their column', () => {
  const cell = (span: number) => ({ runs: [{ text: 'x' }], size: 12, bold: false, span });
  const rows = [{ header: true, cells: [cell(2), cell(1)] }];
  const table: PageItem = {
    kind: 'table',
    table: { columns: 3, widths: [96.4, 144.6, 240.9], padding: 5, borders: 'all', rows },
  };
  const png = latin1Bytes('\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x20\0\0\0\x10');
  const image: PageItem = { kind: 'image', image: { rect: [0, 0, 1000, 500], file: png, text: 'Coût {€}' }, place: {} };
  const items = [table, image];
  const [wide, narrow] = written({ pages: [page({ items }), page({ items, columns: TWO_COLUMNS })] }).split('\\sect\r');
  expect(wide?.match(/(?<=\\cellx)\d+/g)).toEqual(['4820', '9638']);
  expect(wide).toContain('{\\pict{\\*\\picprop{\\sp{\\sn wzDescription}{\\sv Co\\u251?t \\{\\u8364?\\}}}}\\pngblip');
  expect(wide).toContain('\\picw32\\pich16\\picwgoal9638\\pichgoal4819\r\n89504e470d0a1a0a');
  expect(narrow).toContain('\\picwgoal4464');
});
