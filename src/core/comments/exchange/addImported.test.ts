import { expect, test } from 'vitest';
import { box, common, note } from '../../../../test/fixtures/comments';
import { pagesFromSource } from '../../document/pageRef';
import type { Annotation } from '../annotation';
import { addImported } from './addImported';

const bringing = (comment: Annotation) => ({ byPage: new Map([[0, [comment]]]), imported: 1, ignored: 0 });
const pagesWith = (comment: Annotation) => pagesFromSource('s', 1).map(page => ({ ...page, annotations: [comment] }));

test.each<[string, Annotation, Annotation, 'known' | 'added']>([
  ['with other ids', box, { ...box, id: 'x' }, 'known'],
  ['with its numbers rounded', box, { ...box, rect: [50.001, 49.999, 150.12, 120.46] }, 'known'],
  ['with the time in seconds', note, { ...note, created: '2024-05-06T07:08:09.000Z' }, 'known'],
  // Each opening of a file gives its own to one without a date.
  ['of another time', note, { ...note, created: '2025-01-01T00:00:01.000Z' }, 'known'],
  ['with its lines ended otherwise', note, { ...note, contents: 'Un texte\r\nde deux lignes\f' }, 'known'],
  ['by another author', note, { ...note, author: 'Max' }, 'added'],
  ['in another place', note, { ...note, at: [40, 44.4] }, 'added'],
  ['of another kind', { ...common, kind: 'ellipse', rect: box.rect, width: 1 }, box, 'added'],
])('one %s is %#: there already, or not', (_, present, imported, fate) => {
  const pages = pagesWith(present);
  const result = addImported(pages, bringing(imported));
  expect(result).toMatchObject({ known: 0, added: 0, completed: 0, [fate]: 1 });
  expect(result.pages === pages).toBe(fate === 'known');
});

test('one from a larger page comes whole to the edge of this one, once', () => {
  const view = () => [0, 0, 200, 100] as const;
  const far = { ...box, rect: [600, 20, 700, 60] } as const;
  const { pages } = addImported(pagesWith(note), bringing(far), view);
  expect(pages[0]?.annotations[1]).toMatchObject({ rect: [100, 20, 200, 60] });
  expect(addImported(pages, bringing(far), view)).toMatchObject({ added: 0, known: 1 });
});

test('the latest state counts, wherever it was set, and nothing is taken twice', () => {
  const at = (state: 'accepted' | 'rejected', day: number): Annotation => {
    const modified = `2024-07-0${day}T00:00:00.000Z`;
    return { ...note, review: { state, author: 'Max', modified } };
  };
  const newer = addImported(pagesWith(at('accepted', 1)), bringing(at('rejected', 2)));
  expect([newer.completed, newer.pages[0]?.annotations[0]?.review?.state]).toEqual([1, 'rejected']);
  expect(addImported(newer.pages, bringing(at('accepted', 1)))).toMatchObject({ known: 1, pages: newer.pages });
  const older = addImported(pagesWith(at('accepted', 3)), bringing(at('rejected', 2)));
  expect(older.pages[0]?.annotations[0]?.review?.state).toBe('accepted');

  const same = { ...note, review: { state: 'accepted', author: 'Léa', modified: '2024-07-01T00:00:00.000Z' } } as const;
  expect(addImported(pagesWith(at('accepted', 1)), bringing(same)).completed).toBe(1);
});

test('what its author has made of a comment since takes its place, with what was said of it here', () => {
  const answer = { ...common, id: 'a', author: 'Léa', contents: 'Non.' };
  const pages = pagesWith({ ...note, replies: [answer] });
  const later: Annotation = { ...note, id: 'x', contents: 'Le bon est le 119.', modified: '2030-01-01T00:00:00.000Z' };
  const { pages: changed, ...counts } = addImported(pages, bringing(later));
  expect(counts).toEqual({ added: 0, completed: 1, known: 0 });
  expect(changed[0]?.annotations).toMatchObject([{ id: note.id, contents: later.contents, replies: [answer] }]);

  const two = { byPage: new Map([[0, [later, { ...later, contents: 'Un autre.' }]]]), imported: 2, ignored: 0 };
  expect(addImported(pages, two)).toMatchObject({ added: 2, completed: 0 });
});

test('of two without dates, which both get the time of their reading, none is taken for what the other was', () => {
  const read = (at: string) => ({ ...note, created: at, modified: at });
  const second = { ...read('2026-01-01T10:00:00.300Z'), id: 'x', contents: 'Un autre.' };
  expect(addImported(pagesWith(read('2026-01-01T10:00:00.100Z')), bringing(second))).toMatchObject({ added: 1 });
});
