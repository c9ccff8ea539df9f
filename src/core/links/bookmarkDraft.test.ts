import { describe, expect, test } from 'vitest';
import type { Bookmark } from '../document/bookmarks';
import { aimChanges, bookmarkDraft, withChanges } from './bookmarkDraft';
import type { TargetDraft } from './linkDraft';

const PLACES = [
  { name: 'section.1', pageId: 'a', view: ['XYZ', 0, 90, null] },
  { name: 'Début', readAs: 'section.2', pageId: 'a' },
];
const mark = (changes: Partial<Bookmark>): Bookmark => ({
  id: 'b',
  title: 'T',
  pageId: 'a',
  open: false,
  children: [],
  ...changes,
});
const named = (name: string, pageId: string | null) => mark({ pageId, action: { kind: 'dest', name } });

test.each<[string, Bookmark, Partial<TargetDraft>]>([
  ['a named place', named('section.1', 'a'), { kind: 'dest', dest: 'section.1' }],
  ['a place that was renamed', named('section.2', 'a'), { kind: 'dest', dest: 'Début' }],
  ['a place that has gone', named('section.9', 'a'), { kind: 'dest', dest: 'section.9' }],
  ['a place of another joined file', named('section.1', 'b'), { kind: 'page' }],
  ['a page', mark({}), { kind: 'page', url: 'https://', dest: 'section.1' }],
  ['a page of a file', mark({ pageId: null, file: { path: 'a.pdf', page: 3 } }), { kind: 'file', filePage: 3 }],
])('the properties show %s, and leave it as it is', (_, bookmark, shown) => {
  const draft = bookmarkDraft(bookmark, PLACES);
  expect(draft).toMatchObject(shown);
  const changes = aimChanges({ ...draft }, draft, bookmark, PLACES);
  expect(withChanges(bookmark, { title: 'T', bold: undefined, then: undefined, ...changes })).toBe(bookmark);
});

describe('a new target', () => {
  test.each<[Partial<TargetDraft>, Partial<Bookmark> | undefined]>([
    [{ kind: 'page' }, mark({})],
    [{ kind: 'url', url: ' https://a.fr ' }, mark({ pageId: null, url: 'https://a.fr' })],
    [{ kind: 'url', url: 'https://' }, undefined],
    [{ kind: 'url', url: 'www.a.fr' }, undefined],
    [{ kind: 'url', url: 'javascript:alert(1)' }, undefined],
    [{ kind: 'file', path: 'a.pdf' }, mark({ pageId: null, file: { path: 'a.pdf' } })],
    [{ kind: 'file', path: 'a.pdf', filePage: 3 }, mark({ pageId: null, file: { path: 'a.pdf', page: 3 } })],
    [{ kind: 'file', path: 'a.exe' }, undefined],
    [{ kind: 'file', path: 'a.exe::$DATA' }, undefined],
    [{ kind: 'attachment' }, undefined],
    [
      { kind: 'dest', dest: 'section.1' },
      mark({ action: { kind: 'dest', name: 'section.1' }, view: ['XYZ', 0, 90, null] }),
    ],
    [{ kind: 'command' }, mark({ pageId: null, action: { kind: 'command', command: 'NextPage' } })],
    [
      { kind: 'form', action: { kind: 'submit', url: 'mailto:', format: 'pdf', fields: [], includeEmpty: true } },
      undefined,
    ],
  ])('%j', (chosen, expected) => {
    const bookmark = mark({ attachment: 'x.txt' });
    const start = bookmarkDraft(bookmark, PLACES);
    const draft = { ...start, attachment: '', ...chosen };
    const changes = aimChanges(draft, start, bookmark, PLACES);
    expect(changes && withChanges(bookmark, changes)).toEqual(expected);
  });
});
