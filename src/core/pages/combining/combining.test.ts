import { expect, test } from 'vitest';
import { handmade, link, outline } from '../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { combinedBookmarks, subfoldersOf } from '../../build/combinedBookmarks';
import { combinedFileName } from '../../build/combinedFileName';
import { type CombineFile, combineFiles } from '../../build/combineFiles';
import { fitThumbSize } from '../../build/fitThumbSize';
import type { Bookmark } from '../../document/bookmarks';
import { chosenIndices, rangeText, togglePageInRange } from './fileRange';

const titles = (tree: readonly Bookmark[]): unknown =>
  tree.map(({ title, pageId, open, children }) => [`${title} ${pageId}${open ? ' open' : ''}`, titles(children)]);

test('files of one folder stand under one bookmark, wherever they are in the list', () => {
  const groups = ['', 'X', 'X/Y', 'X\\', 'Z'].map((folder, at) => ({
    name: `${'abcde'[at]}.v1.pdf`,
    firstPageId: folder === 'Z' ? null : `p${at}`,
    children: [],
    folder,
  }));
  const existing = combinedBookmarks([], groups.slice(0, 1), true);
  expect(titles(combinedBookmarks(existing, groups.slice(1)))).toEqual([
    ['a.v1.pdf p0', []],
    [
      'X p1 open',
      [
        ['b.v1 p1', []],
        ['Y p2 open', [['c.v1 p2', []]]],
        ['d.v1 p3', []],
      ],
    ],
  ]);
});

test.each([
  [
    ['C:\\Docs\\A\\x.pdf', 'C:\\docs\\y.pdf'],
    ['A', ''],
  ],
  [
    ['/a/b/c/x.pdf', '/a/b/d/e/y.pdf'],
    ['c', 'd/e'],
  ],
  [['/a/x.pdf'], ['']],
  [[], []],
])('the subfolders of %j are %j', (locations, folders) => expect(subfoldersOf(locations)).toEqual(folders));

test.each([
  ['', 5, 3, '1-2, 4-5'],
  ['1-2, 4—5', 5, 3, ''],
  ['3, 1', 3, 2, '3, 1-2'],
  ['2, 1', 3, 3, '2, 1, 3'],
  ['3, 2, 1', 4, 1, '3, 2'],
  ['4', 5, 4, null],
  ['9', 5, 4, null],
  ['', 5, 6, null],
])('"%s" of %i pages after a click on page %i is "%s"', (range, count, page, changed) =>
  expect(togglePageInRange(range, count, page)).toBe(changed),
);

test('a blank range takes every page, and one that names a missing page takes none', () => {
  expect([chosenIndices('  ', 3), chosenIndices('3, 1', 3), chosenIndices('2-4', 3)]).toEqual([
    [0, 1, 2],
    [2, 0],
    null,
  ]);
  expect(rangeText([1, 2], 3)).toBe('1-2');
});

test.each([
  ['Rapport: 2024?.PDF', 'Rapport 2024.pdf'],
  ['..', 'Fusion.pdf'],
  [' a/b\n.pdf', 'a b.pdf'],
  ['con.pdf', 'con_.pdf'],
])('"%s" is saved as "%s"', (typed, name) => expect(combinedFileName(typed)).toBe(name));

test.each([
  [516, 361, 240],
  [515, 400, 170],
  [100, 100, 80],
])('in %i by %i pixels thumbnails are %i wide', (width, height, size) =>
  expect(fitThumbSize({ width, height }, [80, 120, 170, 240])).toBe(size),
);

/** Two pages that lead to each other, each with its bookmark. */
const leading = (letter: string) =>
  handmade(`${letter}1 ${letter}2`, {
    catalog: '/Outlines @outlines',
    ...outline([`/Title(Vers ${letter}1)/Dest[@${letter}1/Fit]`, `/Title(Vers ${letter}2)/Dest[@${letter}2/Fit]`]),
    [`${letter}1`]: '/Annots[@on]',
    [`${letter}2`]: '/Annots[@back]',
    on: link(`/Dest[@${letter}2/Fit]`),
    back: link(`/Dest[@${letter}1/Fit]`),
  });

test('the chosen pages of all files, with all that leads to them', async () => {
  const files = [
    { name: 'a.pdf', bytes: leading('A'), range: '2, 1' },
    { name: 'b.pdf', bytes: protectedByQpdf(leading('B'), 'secret', ['256']), password: 'secret', range: '2' },
    { name: 'c.pdf', bytes: leading('C'), folder: 'X' },
  ];
  const { bytes, pages } = await combineFiles(files, { bookmarks: true });
  const read = pdfReaders(bytes);
  const { bookmarks, links, metadata } = read.carries();
  expect([pages, read.pages()]).toEqual([5, ['A2', 'A1', 'B2', 'C1', 'C2']]);
  expect(links).toEqual(['1 → [p2 /Fit]', '2 → [p1 /Fit]', '4 → [p5 /Fit]', '5 → [p4 /Fit]']);
  expect(bookmarks.map(line => line.replace(/ →.*(p\d).*/, ' $1'))).toEqual([
    'a p1',
    ' Vers A1 p2',
    ' Vers A2 p1',
    'b p3',
    ' Vers B2 p3',
    'X p4',
    ' c p4',
    '  Vers C1 p4',
    '  Vers C2 p5',
  ]);
  expect(metadata).toContain('/Title u:Fusion');
});

test.each<[string, () => Partial<CombineFile>, string]>([
  ['a range', () => ({ range: '0' }), 'Étendue incompréhensible pour « b.pdf ».'],
  [
    'a form that can’t be kept',
    () => ({ bytes: handmade('B', { catalog: '/AcroForm<</Fields[]/XFA(all)>>' }) }),
    '« b.pdf » ne peut pas être ouvert : Ce document est un formulaire XFA',
  ],
  ['a damaged file', () => ({ bytes: new Uint8Array(9) }), '« b.pdf » ne peut pas être ouvert'],
  [
    'a missing password',
    () => ({ bytes: protectedByQpdf(handmade('B'), 'secret', ['256']) }),
    '« b.pdf » ne peut pas être ouvert : Ce document est protégé',
  ],
])('%s stops it, and its file is named', async (_, changes, sentence) => {
  const files = [
    { name: 'a.pdf', bytes: handmade('A') },
    { name: 'b.pdf', bytes: handmade('B'), ...changes() },
  ];
  await expect(combineFiles(files)).rejects.toThrow(sentence);
});

test('whoever asks hears of the first protected file, since the new one is open to all', async () => {
  const closed = (name: string) => ({ name, bytes: protectedByQpdf(handmade('B'), name, ['256']), password: name });
  const files = [{ name: 'a', bytes: handmade('A') }, closed('b'), closed('c')];
  const { protection } = await combineFiles(files, { tellProtection: true });
  expect(protection).toMatchObject({ name: 'b', security: { userPassword: 'b' } });
});
