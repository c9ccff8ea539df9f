import { beforeEach, describe, expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { pageWith, stream } from '../../../../test/fixtures/textPages';
import { pageContentBytes } from '../../content/pageContent';
import type { Rect } from '../../geometry/geometry';
import type { PDFObject, PDFPage } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import type { RewrittenTag } from '../../structure/tagChanges';
import { setFontSource } from '../../systemFonts/systemFonts';
import { applyTextEdits } from '../edits/applyTextEdits';
import type { TextEdit } from '../edits/textEdit';
import { isVisible } from '../fragmentStyle';
import { buildLines } from '../lines/buildLines';
import { lineText } from '../lines/cells';
import { lineWidth } from '../lines/lineWidth';
import { readPageText } from '../readPageText';
import type { ScanInfo } from './scanInfo';

beforeEach(() => setFontSource(null));

const picture = (entries: Record<string, unknown>) =>
  stream('', { Subtype: 'Image', Width: 8, Height: 8, BitsPerComponent: 8, ...entries });
const FULL_PAGE = 'q 595 0 0 842 0 0 cm';

/** Two lines were read, in letters that are 6 points wide. */
const scan: ScanInfo = {
  erase: [99, 684, 171, 710],
  lines: [
    { x: 100, y: 700, width: 66 },
    { x: 100, y: 688, width: 30 },
  ],
  lineSpacing: 12,
  size: 10,
  family: 'Courier New',
  bold: false,
  italic: false,
  align: 'left',
  color: [0, 0, 0.5],
  paper: [1, 1, 0.9],
};
const edited = (text: string, changes: Partial<ScanInfo> = {}): TextEdit => ({
  id: 'scan:0:0',
  runs: ['scan:0:0'],
  original: 'ancien prix\nreste',
  text,
  offset: [0, 0],
  scan: { ...scan, ...changes },
});

/** Its recognised text lies over the picture of the page, and is a little too far to the right. */
const scanned = (images: Record<string, PDFObject> = { I: picture({}) }) =>
  pageWith(
    `${FULL_PAGE} ${Object.keys(images)
      .map(name => `/${name} Do`)
      .join(' ')} Q q BT 3 Tr /F 10 Tf 104 700 Td (ancien prix) Tj 0 -12 Td (reste) Tj 0 -12 Td (dessous) Tj ET`,
    { XObject: images },
  );

/** The new fonts become objects only with `flush`. */
async function apply(page: PDFPage, edit: TextEdit) {
  expect(await applyTextEdits(page.doc, page, [edit])).toBe(0);
  await page.doc.flush();
}

const linesOf = (page: PDFPage) =>
  buildLines(readPageText(page).allRuns).map(({ style, origin, cells }) => {
    const [x, y] = origin.map(Math.round);
    return `${isVisible(style) ? `${x} ${y}` : 'unseen'} ${lineText(cells).trim()}`;
  });

describe('what is corrected on a scan takes the place of its old text, also of what was recognised', () => {
  test.each<[string, string, Partial<ScanInfo>, string[]]>([
    ['a word', 'nouveau prix\nreste', {}, ['unseen reste', 'unseen dessous', '100 700 nouveau prix']],
    [
      'more lines than there were',
      'ancien prix\nreste\nplus\n\nfin',
      {},
      ['unseen ancien prix', 'unseen reste', 'unseen dessous', '100 676 plus', '100 652 fin'],
    ],
    ['from the right', 'prix\nreste', { align: 'right' }, ['unseen reste', 'unseen dessous', '142 700 prix']],
    [
      'from the right, where a bar stands before it',
      'un nouveau prix\nreste',
      { align: 'right', lines: [{ x: 100, y: 700, width: 66, before: 5.5 }, ...scan.lines.slice(1)] },
      ['unseen reste', 'unseen dessous', '96 700 un nouveau prix'],
    ],
    ['nothing is left', ' \n', {}, ['unseen dessous']],
  ])('%s', async (_, text, changes, lines) => {
    const page = scanned();
    await apply(page, edited(text, changes));
    expect(linesOf(page)).toEqual(lines);
  });
});

test.each([
  ['a line that was spread to the width of its column fills it again', 80, 30, 'un autre prix\nle reste', [80, 48]],
  ['so does a shorter one beside another that ends there', 66.6, 66.6, 'a b c prix\nreste', [67]],
])('%s', async (_, width, below, text, widths) => {
  const lines = [width, below].map((width, rank) => ({ x: 100, y: 700 - 12 * rank, width }));
  const page = scanned();
  await apply(page, edited(text, { lines }));
  const written = buildLines(readPageText(page).allRuns).filter(({ style }) => isVisible(style));
  expect(written.map(lineWidth).map(Math.round)).toEqual(widths);
});

test('on a page that lies on its side the text stands upright for its reader', async () => {
  const page = pageWith(`${FULL_PAGE} /I Do Q BT 3 Tr /F 10 Tf 0 1 -1 0 142 100 Tm (ancien prix) Tj ET`, {
    XObject: { I: picture({}) },
  });
  const lines = [
    { x: 142, y: 100, width: 66 },
    { x: 154, y: 100, width: 30 },
  ];
  const turned = { direction: [0, 1] as const, erase: [132, 99, 158, 171] as Rect, lines };
  await apply(page, edited('nouveau\nreste\nfin', turned));
  expect(linesOf(page)).toEqual(['142 100 nouveau', '166 100 fin']);
  expect(readPageText(page).runs.map(({ style }) => style.u)).toEqual([
    [0, 1],
    [0, 1],
  ]);
});

test.each<[string, Record<string, PDFObject>, RegExp]>([
  ['a single picture: its colour', { I: picture({}) }, /1 1 0.9 rg 99 697.36 m 171 697.36 l 171 710 l 99 710 l h f/],
  [
    'letters over a background: that picture again',
    { I: picture({}), L: picture({ ImageMask: true, BitsPerComponent: 1 }) },
    /l h W n 595 0 0 842 0 0 cm \/OsScanFond\d Do Q/,
  ],
])('the paper below is that of %s', async (_, images, paper) => {
  const page = scanned(images);
  await apply(page, edited('nouveau prix\nreste'));
  expect(latin1(pageContentBytes(page)).replace(/\s+/g, ' ')).toMatch(paper);
});

test('the new text is tagged like the recognised one that it replaces', async () => {
  const page = pageWith('/P <</MCID 0>> BDC BT 3 Tr /F 10 Tf 104 700 Td (ancien prix) Tj 0 -12 Td (reste) Tj ET EMC');
  const tags: RewrittenTag[] = [];
  await applyTextEdits(page.doc, page, [edited('nouveau prix\nreste')], tags);
  expect(tags).toEqual([{ mcid: 0, form: undefined, now: [1], stays: true, isMoved: false }]);
  expect(latin1(pageContentBytes(page))).toMatch(/\/Artifact BMC[^B]* f\nEMC\n\/P <<\/MCID 1>> BDC\nBT/);
});

test('words that were recognised just now go with the old text too, and come back with it', async () => {
  const file = handmade('A', { Atext: '<<>> stream 300 0 0 200 0 0 cm' });
  const { page, save } = await opened(file);
  const ocrWords = [
    { text: 'ancien', rect: [100, 100, 130, 108] as const },
    { text: 'dessous', rect: [100, 76, 130, 84] as const },
  ];
  const lines = [
    { x: 100, y: 100, width: 66 },
    { x: 100, y: 88, width: 30 },
  ];
  const edit = edited('nouveau\nreste', { lines, erase: [99, 84, 171, 110] });
  const textWith = async (textEdits: TextEdit[]) => (await save([page(0, { ocrWords, textEdits })])).pages().join();
  expect(await textWith([edit])).toMatch(/^(?=.*nouveau)(?=.*dessous)(?!.*ancien)/s);
  expect(await textWith([])).toMatch(/ancien/);
});
