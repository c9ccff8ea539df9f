import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, outline } from '../../../test/fixtures/handmade';
import { richPdf } from '../../../test/fixtures/richPdf';
import { pdfReaders } from '../../../test/pdfReaders';
import { dictAt, numberAt } from '../pdf/objects';
import { addPageOutline, sheetEntries } from './addPageOutline';
import {
  type Bookmark,
  type Bookmarks,
  bookmarkMatches,
  bookmarksFromOutlines,
  flattenBookmarks,
  moveBookmarkTo,
  shiftBookmark,
  updateBookmark,
} from './bookmarks';
import { outlineNodes } from './outlineTree';
import { readOutline } from './readOutline';

const mark = (title: string, children: Bookmarks = [], more: Partial<Bookmark> = {}): Bookmark => ({
  id: title,
  title,
  pageId: null,
  open: true,
  children,
  ...more,
});
const TREE = [mark('a', [mark('b'), mark('c', [mark('d')], { open: false })]), mark('e')];
const shape = (tree: Bookmarks): string =>
  tree.map(({ title, children }) => title + (children.length ? `(${shape(children)})` : '')).join('');

test.each([
  ['c', 'up', 'a(c(d)b)e'],
  ['a', 'down', 'ea(bc(d))'],
  ['e', 'indent', 'a(bc(d)e)'],
  ['b', 'outdent', 'a(c(d))be'],
] as const)('%s moved %s gives %s', (id, move, expected) => {
  expect(shape(shiftBookmark(TREE, id, move))).toBe(expected);
});

test('an impossible move gives the same tree', () => {
  const results = [
    shiftBookmark(TREE, 'b', 'up'),
    shiftBookmark(TREE, 'e', 'outdent'),
    moveBookmarkTo(TREE, 'a', 'd', 'inside'),
  ];
  for (const result of results) expect(result).toBe(TREE);
});

test('a search tells where each bookmark leads', () => {
  const tree = [mark('aa', [], { pageId: 'p2', view: ['FitR', 10, 20, 300, 400] }), mark('a')];
  const found = bookmarkMatches(tree, ['p1', 'p2'], title => [...title]);
  expect(found.map(({ pageIndex, point }) => [pageIndex, point])).toEqual([
    [1, [10, 400]],
    [1, [10, 400]],
    [null, null],
  ]);
});

test('items count those visible below them', async () => {
  const { doc } = await opened((await (await opened(handmade('A1'))).save(undefined, { outline: TREE })).bytes);
  const counts = [dictAt(doc.catalog, 'Outlines'), ...outlineNodes(doc).map(node => node.dict)].map(dict =>
    numberAt(dict, 'Count'),
  );
  expect(counts).toEqual([4, 2, undefined, -1, undefined, undefined]);
});

test('when some bookmarks are edited, the others keep their actions, even those that we cannot read', async () => {
  const { doc, pages, page, save } = await opened(richPdf());
  const read = bookmarksFromOutlines([{ sourceId: 's1', items: readOutline(doc) }], pages);
  const idOf = (title: string) => flattenBookmarks(read).find(bookmark => bookmark.title === title)?.id as string;
  const renamed = updateBookmark(read, idOf('Script'), bookmark => ({ ...bookmark, title: 'Sé)' }));
  const aimed = updateBookmark(renamed, idOf('Partie'), bookmark => ({ ...bookmark, pageId: page(0).id }));
  const outline = [...aimed, mark('Web', [], { url: 'a)b' }), mark('Perdu', [], { pageId: 'deleted' })];

  const before = pdfReaders(richPdf()).carries().bookmarks;
  const { has, bytes } = await save(undefined, { outline });
  expect(has.bookmarks).toEqual([
    'Partie → [p1 /Fit]',
    ...before.slice(1).map(line => line.replace('Script →', 'Sé) →')),
    'Web → </S /URI /URI u:a)b>',
  ]);
  expect(readOutline((await opened(bytes)).doc)[0]?.children[0]).toMatchObject({ bold: true, destName: 'intro' });

  const cut = await save([0], { outline });
  expect(cut.has.bookmarks.map(line => line.split(' →')[0])).toEqual(['Partie', ' Intro', 'Titre seul', 'Sé)', 'Web']);
  expect(shape(bookmarksFromOutlines([{ sourceId: 's1', items: readOutline(doc) }], [page(0)]))).toBe(
    'Partie(Intro)Titre seulScript',
  );
});

test('a bookmark that is led elsewhere keeps the scripts after its jump', async () => {
  const script = '/Title(Un)/A<</S/GoTo/D[@A/Fit]/Next<</S/JavaScript/JS(x)>>>>';
  const { doc, pages, page, save } = await opened(
    handmade('A B', { catalog: '/Outlines @outlines', ...outline([script]) }),
  );
  const [one] = bookmarksFromOutlines([{ sourceId: 's1', items: readOutline(doc) }], pages) as [Bookmark];
  const { has } = await save(undefined, { outline: [{ ...one, pageId: page(1).id }] });
  expect(has.bookmarks[0]).toMatch(/p2 \/Fit.*JS u:x/);
});

test('an outline that runs in a ring or too deep is read once, and whole', async () => {
  const levels = Array.from({ length: 40 }, (_, at) => [
    `n${at}`,
    `<</Title(${at})/First @n${(at + 1) % 40}/Next @n0>>`,
  ]);
  const { doc, pages } = await opened(
    handmade('A1', { catalog: '/Outlines<</First @n0>>', ...Object.fromEntries(levels) }),
  );
  expect(flattenBookmarks(bookmarksFromOutlines([{ sourceId: 's1', items: readOutline(doc) }], pages))).toHaveLength(
    40,
  );
});

test('a converted workbook gets a bookmark for each sheet, unless it has some', async () => {
  const entries = sheetEntries(
    [
      ['Ventes', 2],
      ['Vide', 0],
      ['Stock', 1],
      ['Loin', 1],
    ].map(([name, pages]) => ({ name: `${name}`, pages: Number(pages) })),
  );
  const bytes = await addPageOutline(handmade('A1 A2 A3'), entries);
  expect(pdfReaders(bytes).carries().bookmarks).toEqual(['Ventes → [p1 /Fit]', 'Stock → [p3 /Fit]']);
  expect(await addPageOutline(bytes, entries)).toBe(bytes);
});
