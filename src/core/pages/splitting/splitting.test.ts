/*
 * Checks the splitting of documents from typed text or bookmarks to the names, pages and index of
 * the resulting files. Most cases compare compact strings made by `shown`, a file's name followed
 * by its pages, so that one line tells both. The expected sentences are the French ones that the
 * code hands to `t`, with their placeholders filled.
 */
import { describe, expect, test } from 'vitest';
import type { Bookmark, Bookmarks } from '../../document/bookmarks';
import type { View } from '../../document/linkTarget';
import { pagesFromSource } from '../../document/pageRef';
import { pageSize } from '../../geometry/pageSize';
import { bookmarkExtracts } from './bookmarkExtracts';
import { extractIndexHtml } from './extractIndexHtml';
import { safeFileName } from './fileNames';
import { placedBookmarks } from './placedBookmarks';
import { partPages, type SplitPart } from './splitPart';
import { type SplitMode, type SplitNaming, splitRanges } from './splitRanges';
import { overlappingRanges, parseCuts, parseRanges } from './typedPages';

const shown = (parts: readonly SplitPart[]) => parts.map(part => `${part.name} ${partPages(part).join(' ')}`);

/**
 * `more` adds the optional fields, so that a bookmark without a level or depth can be tried too.
 */
const at = (page: number, title: string, more = {}) => ({ page, title, ...more });

// In the size case the limit is 5 and the base 1. Page 1 needs 1 + 7 = 8 and stands alone, too
// large as it is; pages 2 and 3 come to 1 + 1 + 3 = 5, which still fits; page 4 would make 6 and
// so begins the next part.
test.each<[SplitMode, number, string[]]>([
  [{ kind: 'every', n: 2.7 }, 5, ['Actes - partie 01.pdf 1 2', 'Actes - partie 02.pdf 3 4', 'Actes - partie 03.pdf 5']],
  [{ kind: 'every', n: 0 }, 1, ['Actes - partie 01.pdf 1']],
  [{ kind: 'every', n: 3 }, 0, []],
  [{ kind: 'ranges', text: '4-, 2 – 5' }, 6, ['Actes - partie 01.pdf 4 5 6', 'Actes - partie 02.pdf 2 3 4 5']],
  [{ kind: 'ranges', text: '1-2, 9' }, 6, []],
  [
    { kind: 'cuts', text: '5; 3, 3' },
    5,
    ['Actes - partie 01.pdf 1 2', 'Actes - partie 02.pdf 3 4', 'Actes - partie 03.pdf 5'],
  ],
  [{ kind: 'parity' }, 5, ['Actes - pages impaires.pdf 1 3 5', 'Actes - pages paires.pdf 2 4']],
  [{ kind: 'parity' }, 1, ['Actes - pages impaires.pdf 1']],
  [
    { kind: 'size', maxBytes: 5, pageBytes: { base: 1, own: [7, 1, 3, 1, 3], shared: [], sizes: [] } },
    5,
    ['Actes - partie 01.pdf 1', 'Actes - partie 02.pdf 2 3', 'Actes - partie 03.pdf 4 5'],
  ],
  [{ kind: 'blanks', blanks: [1, 5, 6] }, 8, ['Actes - partie 01.pdf 2 3 4', 'Actes - partie 02.pdf 7 8']],
  [{ kind: 'blanks', blanks: [1, 2] }, 2, []],
  [{ kind: 'starts', pages: [3, 12] }, 4, ['Actes - partie 01.pdf 1 2', 'Actes - partie 02.pdf 3 4']],
  [
    { kind: 'bookmarks', starts: [at(9, 'a'), at(4, 'A'), at(4, 'B'), at(13, 'C')] },
    10,
    ['Actes - début.pdf 1 2 3', 'A.pdf 4 5 6 7 8', 'a (2).pdf 9 10'],
  ],
  [{ kind: 'bookmarks', starts: [at(13, 'C')] }, 10, []],
])('%j cuts %i pages into %j', (mode, pageCount, parts) => {
  // The extension in capitals must go as well, or it would end up inside the names.
  expect(shown(splitRanges(pageCount, mode, 'Actes.PDF'))).toEqual(parts);
});

test('numbered parts have the names that the user made up, each its own', () => {
  const names = (naming: Partial<SplitNaming>, pageCount = 3) =>
    splitRanges(pageCount, { kind: 'every', n: 1 }, 'Actes', {
      prefix: 'Doc-',
      suffix: '',
      digits: 0,
      start: 0,
      step: 5,
      ...naming,
    }).map(({ name }) => name);
  // No width is asked for, so the last number, 0 + 2 * 5 = 10, gives two digits.
  expect(names({})).toEqual(['Doc-00.pdf', 'Doc-05.pdf', 'Doc-10.pdf']);
  // A width of 1 pads nothing and doesn't shorten 10 either. The colon can't stand in a file name.
  expect(names({ digits: 1, suffix: ' : fin' })).toEqual(['Doc-0 fin.pdf', 'Doc-5 fin.pdf', 'Doc-10 fin.pdf']);
  const long = 'x'.repeat(80);
  // The prefix alone fills the 80 characters, so the numbers are cut off and the three names
  // become equal. The counter that tells them apart is added after the cut.
  expect(names({ prefix: long })).toEqual([`${long}.pdf`, `${long} (2).pdf`, `${long} (3).pdf`]);
  // An empty base name falls back to "Partie".
  expect(splitRanges(500, { kind: 'every', n: 1 }, '')[499]?.name).toBe('Partie - partie 500.pdf');
});

// The last case cuts through an emoji, which takes two UTF-16 units: after 79 letters only its
// first half fits within 80, and that half is dropped.
test.each([
  ['Rapport : 2024/1', 'Rapport 2024 1'],
  ['Aux', 'Aux_'],
  ['con.2024', 'con_.2024'],
  ['..\\', 'Partie'],
  ['.NET et ../autres', 'NET et .. autres'],
  [`${'x'.repeat(79)}😀`, 'x'.repeat(79)],
])('the file of %j is named %j', (title, name) => {
  expect(safeFileName(title)).toBe(name);
});

// The first wrong item decides: "0-2, x" complains of 0-2 and says nothing of x. Long dashes are
// made plain before reading, hence "9-3" in the message for "9—3".
test.each([
  [' ,', 'Indiquez au moins une plage, par exemple « 1-3, 4-9 ».'],
  ['1, -', 'Plage incompréhensible : « - ».'],
  ['1-2-3', 'Plage incompréhensible : « 1-2-3 ».'],
  ['0-2, x', 'Les pages commencent à 1 (« 0-2 »).'],
  ['11-13', "Le document n'a que 12 page(s) (« 11-13 »)."],
  ['9—3', "Plage à l'envers : « 9-3 »."],
])('the ranges %j are refused: %s', (text, error) => {
  expect(parseRanges(text, 12).error).toBe(error);
});

test('pages that begin a part are read, and ranges that overlap are named', () => {
  expect(parseCuts('32; 7, 7', 50)).toEqual({ cuts: [7, 32], error: null });
  expect(parseCuts('0', 50).error).toBe("Le document n'a que 50 page(s) (« 0 »).");
  expect(parseCuts('3-4', 50).error).toBe('Page incompréhensible : « 3-4 ».');
  // 7-8 meets no other range. 1-3 meets both 1-2 and 3, and the one typed earlier is named.
  expect(overlappingRanges(parseRanges('7-8, 1-3, -2, 3', 9).ranges)).toBe('1-3 et 1-2');
  // 4- runs to page 9, and ranges that merely adjoin have no page in common.
  expect(overlappingRanges(parseRanges('1-3, 4-', 9).ranges)).toBeNull();
});

test('bookmarks say on which page they stand and how low, as the page is turned', () => {
  // The first page stays upright, since 0 && 90 is 0; the other two are turned by 90 degrees.
  const pages = pagesFromSource('s1', 3).map((page, index) => ({ ...page, id: `p${index}`, rotation: index && 90 }));
  const bookmark = (title: string, pageId: string | null, view?: View, children: Bookmarks = []): Bookmark => ({
    id: title,
    title,
    pageId,
    view,
    open: false,
    children,
  });
  // "Site" has no page of its own, yet its child must be kept at level 2. The page of "D" isn't
  // among those given, so it drops out.
  const tree = [
    bookmark('Site', null, undefined, [bookmark('A', 'p1', ['XYZ', 30, 150, null])]),
    bookmark('B', 'p0', ['FitH', 150]),
    bookmark('C', 'p2', ['Fit']),
    bookmark('D', 'gone'),
  ];
  // On the upright page, 200 high, a view at 150 aims 200 - 150 = 50 below the top. On the turned
  // page the left edge is on top, so the 30 across becomes the depth. "Fit" names no point and
  // gives no depth.
  expect(placedBookmarks(tree, pages, () => pageSize([0, 0, 300, 200]))).toEqual([
    { page: 2, title: 'A', level: 2, parents: ['Site'], depth: 30 },
    { page: 1, title: 'B', level: 1, parents: [], depth: 50 },
    { page: 3, title: 'C', level: 1, parents: [] },
  ]);
});

describe('a file for each bookmark', () => {
  const entries = [
    at(2, 'Partie I', { depth: 0 }),
    at(2, 'Objet', { level: 2, parents: ['Partie I'], depth: 200 }),
    at(2, 'Annexe : A', { level: 2, parents: ['Partie I'], depth: 400 }),
    at(4, 'Sous-titre', { level: 3, parents: ['Partie I', 'Annexe : A'], depth: 300 }),
    at(5, 'Annexe B', { level: 2, parents: ['Partie I'], depth: 300 }),
    at(7, 'Partie/II', { depth: 20 }),
    at(8, 'annexe b', { level: 2, parents: ['Partie/II'] }),
    at(8, 'Annexe B', { level: 2, parents: ['Partie/II'] }),
    at(12, 'Ailleurs', { level: 2 }),
  ];

  test('goes to where the next section begins, with the page that they share', () => {
    // "Objet" ends on page 2, where "Annexe A" begins lower down. "Annexe A" shares page 5, as
    // "Annexe B" begins 300 below its top. The two on page 8 have no depth to order them, so
    // neither ends the other and both run to page 10.
    expect(shown(bookmarkExtracts(10, entries, 2, ' ', false))).toEqual([
      'Objet.pdf 2',
      'Annexe A.pdf 2 3 4 5',
      'Annexe B.pdf 5 6',
      'annexe b (2).pdf 8 9 10',
      'Annexe B (3).pdf 8 9 10',
    ]);
    expect(shown(bookmarkExtracts(10, entries, 1, 'PARTIE', false))).toEqual([
      'Partie I.pdf 2 3 4 5 6',
      'Partie II.pdf 7 8 9 10',
    ]);
  });

  test("leaves out the page that the next section begins, however low the document's pages begin", () => {
    // Sections begin on pages 1, 3, 5 and so on: a length of 2 means that the next section's page
    // was left out, 3 that it is shared.
    const sections = (...depths: number[]) => depths.map((depth, index) => at(2 * index + 1, `${index}`, { depth }));
    const lengths = (...depths: number[]) =>
      bookmarkExtracts(12, sections(...depths), 1, '', false).map(part => partPages(part).length);
    // 115, 118 and 122 lie close together, so the top reaches down to 115 + 24 = 139, and 136
    // still counts as a beginning at the top.
    expect(lengths(118, 122, 136, 115)).toEqual([2, 2, 2, 6]);
    // 150 lies below 139, so the second section keeps the page on which the third begins.
    expect(lengths(118, 122, 150, 115)).toEqual([2, 3, 2, 6]);
    // No three depths lie close together, so the usual 80 holds and 122 is too low.
    expect(lengths(70, 122, 75)).toEqual([3, 2, 8]);
  });

  test('lies in the folders of its parents, and an index leads there', () => {
    // Names need to differ only within a folder and regardless of case, so the numbering starts
    // afresh in "Partie II".
    const parts = bookmarkExtracts(10, entries, 2, 'annexe b', true);
    expect(parts.map(({ folder, name }) => `${folder}/${name}`)).toEqual([
      'Partie I/Annexe B.pdf',
      'Partie II/annexe b.pdf',
      'Partie II/Annexe B (2).pdf',
    ]);
    // The first part is changed to have neither title nor folder: its link shows the file's name
    // and stands before the folders.
    const html = extractIndexHtml('Actes <2024>', [
      { ...parts[0], from: 3, to: 3, title: '', folder: '' } as SplitPart,
      ...parts,
    ]);
    expect(html.slice(html.indexOf('<body>'))).toBe(`<body>
  <h1>Actes &lt;2024&gt;</h1>
  <ul>
    <li><a href="Annexe%20B.pdf">Annexe B.pdf</a> <span>(page 3)</span></li>
    <li><b>Partie I</b>
    <ul>
      <li><a href="Partie%20I/Annexe%20B.pdf">Annexe B</a> <span>(pages 5 à 6)</span></li>
    </ul>
    </li>
    <li><b>Partie II</b>
    <ul>
      <li><a href="Partie%20II/annexe%20b.pdf">annexe b</a> <span>(pages 8 à 10)</span></li>
      <li><a href="Partie%20II/Annexe%20B%20(2).pdf">Annexe B</a> <span>(pages 8 à 10)</span></li>
    </ul>
    </li>
  </ul>
</body>
</html>
`);
  });
});
