import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, link, outline } from '../../../test/fixtures/handmade';
import { richPdf } from '../../../test/fixtures/richPdf';
import { readOutline } from '../links/readOutline';
import { bookmarksFromOutlines } from './bookmarks';
import type { DocumentExtras } from './extras';
import { type Pages, rotatePages } from './pageList';
import type { PageRef } from './pageRef';
import { followReplaced, replacedBy } from './replacedBy';

/** The first page is lower than the place of a link to the one that it replaces. */
const other = handmade('X Y', {
  X: '/MediaBox[0 140 90 160]',
  catalog: '/Outlines @outlines',
  ...outline(['/Title(Corrigé)/Dest[@X/Fit]']),
});
const idsOf = (pages: Pages) => new Set(pages.map(page => page.id));

test('all that led to a page leads to the one in its place, and nothing else of it stays', async () => {
  const { pages, save } = await opened(richPdf(), other);
  const before = (await save([0, 1])).has;
  const { has, everything } = await save(replacedBy(pages.slice(0, 2), idsOf(pages.slice(1, 2)), pages.slice(2, 3)));

  const links = before.links.filter(line => line.startsWith('1')).map(line => line.replace('/FitH 50', '/FitH 160'));
  expect([has.links, has.bookmarks, has.destinations, has.labels]).toEqual([
    links,
    before.bookmarks,
    before.destinations,
    before.labels,
  ]);
  expect(has.tags.join()).not.toContain('p2');
  expect(everything()).not.toMatch(/secret (answer|remark|layer|drawing|text)|\(secret\)/);
});

test('the names in a corrected page mean those of the document, wherever its own file has no such place', async () => {
  const names = (x: string, y = x) => `/Names<</Dests<</Names[(gone)[null/Fit](here)[@${x}/Fit](there)[@${y}/Fit]]>>>>`;
  const corrected = handmade('X Y', {
    catalog: names('X', 'Y'),
    X: '/Annots[@there @here @gone @never]',
    there: link('/A<</S/GoTo/D(there)>>'),
    here: link('/Dest(here)'),
    gone: link('/Dest(gone)'),
    never: link('/Dest(never)'),
  });
  const { pages, save } = await opened(
    handmade('A B C', { catalog: names('B', 'C').replace('null', '@A') }),
    corrected,
  );
  const { has } = await save(replacedBy(pages.slice(0, 3), idsOf(pages.slice(1, 2)), pages.slice(3, 4)));
  expect(has.links).toEqual([
    '2 → </D u:there /S /GoTo> = [p3 /Fit]',
    '2 → [p2 /Fit]',
    '2 → u:gone = [p1 /Fit]',
    '2 → u:never = null',
  ]);
});

// A leads to B and to C. A small letter is a copy.
test.each([
  ['ABC', 'BC>X', 'AX 2 2'],
  ['ABC', 'B>XY', 'AXYC 2 4'],
  ['BAC', 'BC>XY', 'XYA 1 2'],
  ['ABC', 'B>X X>Y', 'AYC 2 3'],
  ['ABbC', 'b>X', 'ABXC 2 4'],
  ['ABbC', 'B>X', 'AXBC 2 4'],
  ['ABC', 'B>a', 'AAC 2 3'],
  ['ABC', 'B>X B>Y', 'AXCY 2 3'],
])('in %s with %s, links lead to the new pages: %s', async (before, steps, after) => {
  const leading = handmade('A B C', { A: '/Annots[@b @c]', b: link('/Dest[@B/Fit]'), c: link('/Dest[@C/Fit]') });
  const { page, save } = await opened(leading, other);
  const named = (letters = '') => [...letters].map(id => page('ABCXY'.indexOf(id.toUpperCase()), { id }));
  const replaced = steps.split(' ').reduce<Pages>((list, step) => {
    const [old, added] = step.split('>');
    return replacedBy(list, new Set(old), named(added));
  }, named(before));
  const { has, pages } = await save(replaced);
  const targets = has.links.slice(0, 2).map(line => /p(\d)/.exec(line)?.[1]);
  expect([pages().join('').replace(/\s/g, ''), ...targets].join(' ')).toBe(after);
});

test('a document whose every page was replaced stays what it is', async () => {
  const { pages, extras, save } = await opened(richPdf(), other);
  const before = (await save([0, 1])).has;
  const { has } = await save(replacedBy(pages.slice(0, 2), idsOf(pages.slice(0, 2)), pages.slice(2)), extras);
  expect([has.attachments, has.labels, has.bookmarks.length]).toEqual([
    before.attachments,
    before.labels,
    before.bookmarks.length,
  ]);
});

test('what was edited follows too, and an action that we cannot read stays with its bookmark', async () => {
  const action = '/A<</S/GoTo/D[@A2/Fit]/Next<</S/JavaScript/JS(x)>>>>';
  const { doc, pages, save } = await opened(
    handmade('A1 A2', { catalog: '/Outlines @outlines', ...outline([`/Title(Un)${action}`]) }),
    other,
  );
  const [one, two, x] = pages as [PageRef, PageRef, PageRef];
  const pageId = two.id;
  const link = { id: 'l1', rect: [1, 2, 3, 4], target: { kind: 'page', pageId } } as const;
  const before = [{ ...one, newLinks: [link] }, two];
  const read = bookmarksFromOutlines([{ sourceId: 's1', items: readOutline(doc) }], before);
  const after = replacedBy(before, new Set([pageId]), [x]);
  const edited: Partial<DocumentExtras> = {
    outline: [...read, { id: 'b', title: 'Deux', pageId, open: false, children: [] }],
    destinations: [{ name: 'ici', pageId }],
    pageLabels: [{ pageId, style: 'A', prefix: '', start: 3 }],
  };
  const settings = followReplaced(edited as DocumentExtras, before, after);
  // Else each word typed on such a page would go through all bookmarks.
  expect(followReplaced(settings, after, rotatePages(after, idsOf(after), 90))).toBe(settings);
  const { has } = await save(after, settings);
  expect([has.links, has.bookmarks, has.destinations, has.labels]).toEqual([
    ['1 → [p2 /XYZ 0 160 null]'],
    [expect.stringContaining('/JavaScript'), 'Deux → [p2 /XYZ null null null]'],
    ['u:ici → [p2 /XYZ null null null]'],
    ['0 </S /D>', '1 </S /A /St 3>'],
  ]);
});
