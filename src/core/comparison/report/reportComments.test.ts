import { expect, test } from 'vitest';
import type { Rect } from '../../geometry/geometry';
import type { CompareOutcome, Difference, PagePair } from '../difference';
import { reportComments } from './reportComments';

const LINE: Rect = [100, 500, 200, 510];
const changed: Difference = {
  kind: 'changed',
  older: [{ page: 0, rects: [LINE] }],
  newer: [{ page: 0, rects: [LINE, LINE] }],
  before: 'cent',
  after: 'deux cents',
};
const pair = (older: number | null, newer: number | null, ...differences: number[]): PagePair => ({
  older,
  newer,
  status: older === null ? 'added' : newer === null ? 'removed' : differences.length ? 'different' : 'identical',
  differences,
});

function commentsOf(differences: Difference[], pairs: PagePair[], rotation = 0) {
  const outcome = { differences, pairs, options: {} } as unknown as CompareOutcome;
  const comments = reportComments(outcome, 'Comparaison', () => ({ corner: [12, 780], rotation }));
  return Array.from(comments, ([page, own]) => own.map(comment => ({ page, ...comment }))).flat();
}

test('changed words are highlighted, and on each further page over which they run', () => {
  const further = { ...changed, newer: [...changed.newer, { page: 1, rects: [LINE] }] };
  expect(commentsOf([further], [pair(0, 0, 0), pair(1, 1, 0)])).toMatchObject([
    { page: 0, kind: 'highlight', quads: [LINE, LINE], contents: 'Modifié : « cent » → « deux cents »' },
    { page: 1, kind: 'highlight', quads: [LINE], contents: 'Modifié : « cent » → « deux cents » (suite)' },
  ]);
});

test.each<[rotation: number, bar: Rect, at: [number, number]]>([
  [0, [200, 500, 202, 510], [201, 501.5]],
  [90, [500, 200, 510, 202], [508.5, 201]],
])('a caret stands where words have gone, on a page turned by %i', (rotation, bar, at) => {
  const newer = [{ page: 0, rects: [bar], insertion: true as const }];
  const [caret] = commentsOf([{ ...changed, kind: 'removed', newer, after: '' }], [pair(0, 0, 0)], rotation);
  expect(caret).toMatchObject({ kind: 'caret', at, size: 10, contents: 'Supprimé : « cent »' });
});

test.each([
  ['before the next one', [pair(0, 0), pair(1, null, 0), pair(2, 1)], 1],
  ['at the end', [pair(0, 0), pair(1, null, 0)], 0],
])('a page that has gone %s is noted on its neighbour, also as the only difference', (_, pairs, page) => {
  const gone: Difference = { ...changed, kind: 'removed', older: [{ page: 1, rects: [] }], newer: [], wholePage: true };
  expect(commentsOf([gone], pairs)).toMatchObject([
    { page, kind: 'note', at: [12, 780], contents: 'Page 2 de l’ancienne version supprimée : « cent »' },
  ]);
});
