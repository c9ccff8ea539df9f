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
  area: [56.7, 67.4, 538.6, 740],
  items: [],
  ...more,
});
const written = (structure: Partial<ExportStructure>) =>
  latin1(pagesToRtf({ header: [], footer: [], firstPage: 1, pitch: 1.15, pages: [], ...structure }, 'Essai'));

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
  expect(rtf).toContain('\\pard\\plain {\\f1\\fs24\\b\\cf1 Bonjour}\\par');
  expect(rtf).toContain('\\pard\\plain\\fs40\\qc\\outlinelevel1\\cbpat1 {\\f0\\fs40 Titre}\\par');
  const link = '{\\field{\\*\\fldinst{HYPERLINK "https://exemple.fr/%22%7B%C3%A9%7D%5C"}}{\\fldrslt{';
  expect(rtf).toContain(`{\\f0\\fs24 Voir }${link}{\\f0\\fs24\\cf2\\ul ici}}}}\\par`);
  expect(rtf).not.toContain('javascript');
  expect(rtf).toContain('{\\colortbl;\\red31\\green78\\blue121;\\red5\\green99\\blue193;}');
});

test('numbered lists go on over pages, each with its own numbers', () => {
  const item = (list: string, start?: number) => text(block('', { role: 'ol', list, ...(start && { start }) }));
  const pages = [page({ items: [item('a'), item('b', 5)] }), page({ items: [item('a'), item('b', 5)] })];
  expect(written({ pages }).match(/\d+(?=\.\}\\tab)/g)).toEqual(['1', '5', '2', '6']);
});

test('a section begins where columns or paper change, with the headers in each', () => {
  const header = [{ parts: ['Rapport 2023, ', { field: 'page' as const }], size: 9 }];
  const items = [text(block(''))];
  const pages = [{}, {}, { columns: 2, isBelow: true as const }, { width: 841.9, height: 595.3 }];
  const rtf = written({ header, firstPage: 12, pages: pages.map(more => page({ items, ...more })) });
  expect(rtf.match(/\\(?:sect|sbk\w+|pagebb|pgnstarts12|cols2|lndscpsxn)\b/g)?.join('')).toBe(
    '\\sbkpage\\pgnstarts12\\pagebb\\sect\\sbknone\\cols2\\sect\\sbkpage\\lndscpsxn',
  );
  expect(rtf.match(/\{\\header .*Rapport 2023, \{\\field\{\\\*\\fldinst PAGE\}/g)).toHaveLength(3);
});

test('tables and pictures fill the column in which they stand, and no more', () => {
  const cell = (span: number) => ({ runs: [{ text: 'x' }], size: 12, bold: false, span });
  const rows = [{ header: true, cells: [cell(2), cell(1)] }];
  const table: PageItem = { kind: 'table', table: { columns: 3, shares: [0.2, 0.3, 0.5], bordered: true, rows } };
  const png = latin1Bytes('\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x20\0\0\0\x10');
  const image: PageItem = { kind: 'image', image: { rect: [0, 0, 1000, 500], file: png, text: 'Coût {€}' } };
  const items = [table, image];
  const [wide, narrow] = written({ pages: [page({ items }), page({ items, columns: 2, gap: 35.4 })] }).split(
    '\\sect\r',
  );
  expect(wide?.match(/(?<=\\cellx)\d+/g)).toEqual(['4819', '9638']);
  expect(wide).toContain('{\\pict{\\*\\picprop{\\sp{\\sn wzDescription}{\\sv Co\\u251?t \\{\\u8364?\\}}}}\\pngblip');
  expect(wide).toContain('\\picw32\\pich16\\picwgoal9638\\pichgoal4819\r\n89504e470d0a1a0a');
  expect(narrow?.match(/(?<=\\cellx|\\picwgoal)\d+/g)).toEqual(['2233', '4465', '4465']);
});
