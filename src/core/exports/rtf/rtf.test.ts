import { expect, test } from 'vitest';
import { latin1, latin1Bytes } from '../../pdf/strings';
import type { ExportStructure, PageItem, ParagraphBlock, StructuredPage } from '../structure/exportStructure';
import { pagesToRtf } from './pagesToRtf';
import { rtfEscape } from './rtfText';

test.each([
  ['Été à 5 €', '\\u201?t\\u233? \\u224? 5 \\u8364?'],
  ['C:\\{a}', 'C:\\\\\\{a\\}'],
  ['a\tb\nc\x01\x1b\x7fd', 'a\\tab b\\line cd'],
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
  columns: 1,
  items: [],
  ...more,
});
const written = (structure: Partial<ExportStructure>) =>
  latin1(pagesToRtf({ header: [], footer: [], firstPage: 1, pages: [], ...structure }, 'Essai'));

test('paragraphs keep their looks, and links only lead to the web', () => {
  const items = [
    text(
      block('', { runs: [{ text: 'Bonjour', font: 'Arial', bold: true, color: '1f4e79' }] }),
      block('Titre', { role: 'h2', size: 20, shade: '1F4E79' }),
      block('Site', { link: 'https://exemple.fr/"{é}\\' }),
      block('Piège', { link: 'javascript:alert(1)' }),
    ),
  ];
  const rtf = written({ pages: [page({ items })] });
  expect(rtf).toContain('\\pard\\plain\\sa72 {\\f1\\fs24\\b\\cf1 Bonjour}\\par');
  expect(rtf).toContain('\\sa120\\outlinelevel1\\cbpat1 {\\f0\\fs40 Titre}\\par');
  expect(rtf).toContain('HYPERLINK "https://exemple.fr/%22%7B%C3%A9%7D%5C"');
  expect(rtf).not.toContain('javascript');
  expect(rtf).toContain('{\\colortbl;\\red31\\green78\\blue121;\\red5\\green99\\blue193;}');
});

test('numbered lists go on over pages, each with its own numbers', () => {
  const item = (list: string) => text(block('', { role: 'ol', list, runs: [] }));
  const rtf = written({ pages: [page({ items: [item('a'), item('b')] }), page({ items: [item('a')] })] });
  expect(rtf.match(/\d+(?=\.\}\\tab)/g)).toEqual(['1', '1', '2']);
});

test('a section begins where columns or paper change, with the headers in each', () => {
  const header = [{ parts: ['Rapport 2023, ', { field: 'page' as const }], size: 9 }];
  const pages = [{}, {}, { columns: 2 }, { width: 841.9, height: 595.3 }].map(page);
  const rtf = written({ header, firstPage: 12, pages });
  expect(rtf.match(/\\page\b|\\sect\b|\\pgnstarts12|\\cols2|\\lndscpsxn/g)).toEqual([
    '\\pgnstarts12',
    '\\page',
    '\\sect',
    '\\cols2',
    '\\sect',
    '\\lndscpsxn',
  ]);
  expect(rtf.match(/\{\\header .*Rapport 2023, \{\\field\{\\\*\\fldinst PAGE\}/g)).toHaveLength(3);
});

test('tables and pictures fill the column in which they stand, and no more', () => {
  const cell = (span: number) => ({ runs: [{ text: 'x' }], size: 12, bold: false, span });
  const table: PageItem = { kind: 'table', table: { columns: 3, rows: [{ header: true, cells: [cell(2), cell(1)] }] } };
  const png = latin1Bytes('\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x20\0\0\0\x10');
  const image: PageItem = { kind: 'image', image: { rect: [0, 0, 1000, 500], png } };
  const items = [table, image];
  const [wide, narrow] = written({ pages: [page({ items }), page({ items, columns: 2 })] }).split('\\sect\\');
  expect(wide?.match(/(?<=\\cellx)\d+/g)).toEqual(['6425', '9638']);
  expect(wide).toContain('\\picw32\\pich16\\picwgoal9638\\pichgoal4819\r\n89504e470d0a1a0a');
  expect(narrow?.match(/(?<=\\cellx|\\picwgoal)\d+/g)).toEqual(['2977', '4465', '4465']);
});
