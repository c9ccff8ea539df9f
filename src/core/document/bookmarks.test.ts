import { describe, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, outline } from '../../../test/fixtures/handmade';
import { richPdf } from '../../../test/fixtures/richPdf';
import { pdfReaders } from '../../../test/pdfReaders';
import { addPageOutline, sheetEntries } from '../links/addPageOutline';
import { readNamedDests } from '../links/destinations';
import { destinationsFromSources, type PlacedDestination } from '../links/namedDestinations';
import { outlineNodes } from '../links/outlineTree';
import { readOutline } from '../links/readOutline';
import { renameDestination } from '../links/renameTarget';
import { dictAt, numberAt } from '../pdf/objects';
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
import { EMPTY_EXTRAS } from './extras';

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
  const bytes = await addPageOutline(handmade('A1 A2 A3'), entries, 3);
  expect(pdfReaders(bytes).carries().bookmarks).toEqual(['Ventes → [p1 /Fit]', 'Stock → [p3 /Fit]']);
  expect(await addPageOutline(bytes, entries, 3)).toBe(bytes);
});

describe('two joined manuals that use one name', () => {
  const manual = (page: string) =>
    handmade(page, {
      catalog: `/Outlines @outlines/Names<</Dests<</Names[(section.1)[@${page}/XYZ 0 90 null]]>>>>`,
      ...outline([`/Title(${page})/A<</S/GoTo/D(section.1)/Next<</S/JavaScript/JS(x)>>>>`]),
    });

  async function joined() {
    const { docs, pages, save } = await opened(manual('A'), manual('B'));
    const sources = docs.map((doc, index) => ({ doc, sourceId: pages[index]?.sourceId as string }));
    const tree = bookmarksFromOutlines(
      sources.map(({ doc, sourceId }) => ({ sourceId, items: readOutline(doc) })),
      pages,
    );
    const places = destinationsFromSources(
      sources.map(({ doc, sourceId }) => ({ sourceId, items: readNamedDests(doc) })),
      pages,
    );
    return { pages, save, tree, places };
  }

  test('each bookmark keeps its own page, also when it is changed and places are added', async () => {
    const { pages, save, tree, places } = await joined();
    const target = { kind: 'command', command: 'Print' } as const;
    const outline = tree.map((bookmark, index) => ({
      ...bookmark,
      bold: true as const,
      ...(index && { then: [target] }),
    }));
    const destinations = [...places, { name: 'Nouveau', pageId: pages[1]?.id as string }];
    const { has } = await save(undefined, { outline, destinations });
    expect(has.bookmarks).toEqual([
      'A → </D u:section.1 /Next </JS u:x /S /JavaScript> /S /GoTo> = [p1 /XYZ 0 90 null]',
      'B → </D [p2 /XYZ 0 90 null] /Next </N /Print /S /Named> /S /GoTo>',
    ]);
  });

  test('a place that is renamed is followed by all that led to it, and by nothing else', async () => {
    const { pages, save, tree, places } = await joined();
    const target = { kind: 'dest', name: 'section.1' } as const;
    const link = { id: 'l1', rect: [1, 2, 30, 40], target, then: [target] } as const;
    const added: Bookmark = { id: 'new', title: 'N', pageId: null, action: target, open: false, children: [] };
    const before = {
      pages: pages.map(page => ({ ...page, newLinks: [link] })),
      extras: { ...EMPTY_EXTRAS, outline: [...tree, added] },
    };
    const after = renameDestination(before, places, places[0] as PlacedDestination, 'Début');
    const { has } = await save(after.pages, after.extras);
    expect([has.destinations, has.bookmarks, has.links]).toEqual([
      ['u:Début → [p1 /XYZ 0 90 null]'],
      [
        'A → </D u:Début /Next </JS u:x /S /JavaScript> /S /GoTo> = [p1 /XYZ 0 90 null]',
        'B → </D [p2 /XYZ 0 90 null] /Next </JS u:x /S /JavaScript> /S /GoTo>',
        'N → u:Début = [p1 /XYZ 0 90 null]',
      ],
      [1, 2].map(page => `${page} → </D u:Début /Next </D u:Début /S /GoTo> /S /GoTo> = [p1 /XYZ 0 90 null]`),
    ]);
  });

  test('a place that takes the name of a removed one is not where the links of the file lead', async () => {
    const { pages, save, places } = await joined();
    const { has } = await save(undefined, {
      destinations: places.map(place => ({ ...place, pageId: pages[1]?.id as string })),
    });
    expect(has.bookmarks).toEqual([
      'A → </D [p1 /XYZ 0 90 null] /Next </JS u:x /S /JavaScript> /S /GoTo>',
      'B → </D [p2 /XYZ 0 90 null] /Next </JS u:x /S /JavaScript> /S /GoTo>',
    ]);
  });
});
