import { expect, test } from 'vitest';
import type { Annotation } from '../comments/annotation';
import {
  addAnnotation,
  replaceAnnotation,
  setObjectEdit,
  setObjectGroups,
  setPageActions,
  setTextEdit,
} from '../opening/pageEdits';
import { blankEdit } from '../pageObjects/objectEdit';
import type { TextEdit } from '../text/edits/textEdit';
import { insertionIndexAfterSelection, insertPages, movePages, type Pages, rotatePages, setCrop } from './pageList';
import { pagesFromSource } from './pageRef';

const pages = (ids: string) =>
  pagesFromSource('s', ids.length).map((page, index) => ({ ...page, id: ids[index] as string }));
const ids = (list: readonly { id: string }[] = []) => list.map(item => item.id).join('');

test.each([
  [0, 'bdace'],
  [3, 'acbde'],
  [5, 'acebd'],
])('moving b and d to %i gives %s', (target, expected) => {
  expect(ids(movePages(pages('abcde'), new Set('db'), target))).toBe(expected);
});

test('pages are inserted within the list, or after the selection', () => {
  const places = [-4, 9, ...['a', ''].map(chosen => insertionIndexAfterSelection(pages('ab'), new Set(chosen)))];
  expect(places.map(index => ids(insertPages(pages('ab'), index, pages('x'))))).toEqual(['xab', 'abx', 'axb', 'abx']);
});

test('a change makes a new record of its page alone', () => {
  const before = pages('ab');
  const after = rotatePages(before, new Set('b'), -90);
  expect(after[0]).toBe(before[0]);
  expect([before[1]?.rotation, after[1]?.rotation]).toEqual([0, 270]);
});

test('what says nothing is absent', () => {
  const set = (list: Pages, size: number) => {
    const grouped = setObjectGroups(list, 'a', [['x'], ['x', 'y'].slice(0, size)]);
    const cropped = setCrop(grouped, new Set('a'), () => ({
      crop: size ? { left: size, top: 0, right: 0, bottom: 0 } : undefined,
    }));
    return setPageActions(cropped, 'a', size ? { open: { kind: 'url', url: '' } } : {});
  };
  const full = set(pages('a'), 2);
  expect(full[0]).toMatchObject({ objectGroups: [['x', 'y']], crop: { left: 2 }, pageActions: { open: {} } });
  expect(set(full, 0)).toStrictEqual(pages('a'));
});

test('a text edit keeps its place, an object edit goes to the end', () => {
  const [page] = [...'xyx'].reduce(
    (list, id) => setObjectEdit(setTextEdit(list, 'a', { id } as TextEdit), 'a', blankEdit(id)),
    pages('a'),
  );
  expect([ids(page?.textEdits), ids(page?.objectEdits)]).toEqual(['xy', 'yx']);
});

test('the history of a comment tells who changed what, once for a run of the same change', () => {
  const comment = { id: 'c', contents: '', modified: '' } as Annotation;
  const review = { state: 'accepted', author: '', modified: '' } as const;
  const changes: [Partial<Annotation>, string?][] = [
    [{ contents: 'a' }, ''],
    [{ contents: 'ab' }, ''],
    [{ opacity: 1 }],
    [{ review, opacity: 0.5 }, 'Léa'],
  ];
  const current = (list: Pages) => list[0]?.annotations[0] as Annotation;
  const changed = current(
    changes.reduce(
      (list, [change, author]) => replaceAnnotation(list, 'a', { ...current(list), ...change } as Annotation, author),
      addAnnotation(pages('a'), 'a', comment),
    ),
  );
  expect(changed.history?.map(({ author, action }) => `${author} ${action}`)).toEqual([
    'Anonyme text',
    'Léa state',
    'Léa style',
  ]);
  expect(changed.modified).not.toBe('');
});
