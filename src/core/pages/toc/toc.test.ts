import { expect, onTestFinished, test } from 'vitest';
import { opened } from '../../../../test/built';
import { dejaVuSans } from '../../../../test/fixtures/fonts';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { type Bookmark, newBookmarkId } from '../../document/bookmarks';
import { setFontSource } from '../../systemFonts/systemFonts';
import { buildToc } from './buildToc';
import { tocEntries } from './tocEntries';
import { tocPagesOf } from './tocMark';
import { defaultTocOptions, paperSize, readTocOptions } from './tocOptions';

const usual = defaultTocOptions();
const pages = Array.from({ length: 1200 }, (_, index) => ({ id: `p${index + 1}` }));

/** To the page with this number. */
const mark = (title: string, page: number | null, ...children: Bookmark[]): Bookmark => {
  const id = newBookmarkId();
  return { id, title, pageId: page === null ? null : `p${page}`, open: true, children };
};

const tree = [
  mark(' Un ', 2, mark('Un.un', 3, mark('Trop bas', 4))),
  { ...mark('Le web', 5, mark('Sous le web', 6)), url: 'https://a.fr' },
  mark('Page disparue', 9999),
  mark('Nulle part', null),
  mark('', 7),
];

test('bookmarks that lead to a page of the document become lines, at their own depth, with the headings above them', () => {
  const headed = [...tree, mark('Page disparue', 9999, mark('Suite', 8))];
  const lines = tocEntries(headed, pages, 2).map(({ title, level, pageNumber }) => `${level} ${title} ${pageNumber}`);
  expect(lines).toEqual(['1 Un 2', '2 Un.un 3', '2 Sous le web 6', '1  7', '1 Page disparue 8', '2 Suite 8']);
});

test('a table before page 1 counts its own pages, also the one that longer numbers call for', async () => {
  // With numbers of two digits, each title still fits into its line.
  const titles = [...Array(38).fill('i'.repeat(132)), ''];
  const entries = tocEntries(
    titles.map(title => mark(title, 99)),
    pages,
    1,
  );
  expect((await buildToc({ entries, options: usual })).pageCount).toBe(2);
  const { bytes, links } = await buildToc({ entries, options: usual, at: 0 });
  const text = pdfReaders(bytes).pages();
  expect(text).toHaveLength(3);
  expect(text.join().match(/\b1?\d\d\b/g)).toEqual(Array(40).fill('102'));
  expect(text.at(-1)).toContain('Page 102');
  expect(links.at(-1)).toMatchObject({ tocPage: 2, pageId: 'p99' });
});

test('titles in other scripts are written with an installed font, and the saved table is found again', async () => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const entries = tocEntries([mark('Łódź – Προϋπολογισμός', 1)], pages, 1);
  const options = { ...usual, title: 'Spis treści', leaderStyle: 'line' } as const;
  const { save } = await opened((await buildToc({ entries, options })).bytes);
  const { bytes, pages: text } = await save();
  expect(text()[0]?.split(/\s*\n\s*/)).toEqual(['Spis treści', 'Łódź – Προϋπολογισμός', '1']);
  expect(tocPagesOf((await opened(bytes)).doc)).toEqual(new Map([[0, options]]));
});

test('of settings that someone else has written, only the sound ones count', () => {
  const stored = {
    title: 5,
    levels: 1e9,
    indent: 30,
    paper: 'toString',
    titleStyle: { font: 'Comic', size: 1e9, bold: true, color: 'red' },
    levelStyles: [null, { size: 9, italic: 'yes' }],
    leaderStyle: 'stars',
    customPaper: { unit: 'constructor', width: '3', height: 500 },
    pageNumbers: 0,
    alignRight: false,
  };
  expect(readTocOptions(stored)).toEqual({
    ...usual,
    indent: 30,
    levelStyles: [usual.levelStyles[0], { ...usual.levelStyles[1], size: 9 }],
    customPaper: { unit: 'mm', width: 210, height: 500 },
    alignRight: false,
  });
  for (const other of [undefined, 'x', [], null]) expect(readTocOptions(other)).toEqual(usual);
});

test.each([
  [{ unit: 'mm', width: 0, height: 1e6 }, [72, 14400]],
  [{ unit: 'in', width: 5, height: 7 }, [360, 504]],
] as const)('a paper of %j has sides that every reader takes', (customPaper, sides) => {
  const { width, height } = paperSize({ ...usual, paper: 'Custom', customPaper, landscape: true });
  expect([height, width]).toEqual(sides);
});

test('in a tagged document its lines are read out one by one; its mark repeats no redacted title', async () => {
  const entries = tocEntries(tree, pages, 1);
  const options = { ...usual, title: 'Affaire Dupont' };
  const table = (await buildToc({ entries, options, tagged: true })).bytes;
  const { page, save } = await opened(handmade('A'), table);
  const { has, bytes } = await save([0, 1]);
  expect(has.tags.map(tag => tag.trim())).toEqual([
    '</S /Document>',
    '</S /TOC>',
    '</Pg p2 /S /Caption> 0',
    '</Pg p2 /S /TOCI> 1,2',
    '</Pg p2 /S /TOCI> 3,4',
  ]);
  expect(tocPagesOf((await opened(bytes)).doc).get(1)?.title).toBe('Affaire Dupont');
  const redacted = await save([0, page(1, { redactions: [[130, 750, 300, 800]] })]);
  expect(tocPagesOf((await opened(redacted.bytes)).doc).get(1)?.title).toBe('Affaire █████');
});
