import { expect, test } from 'vitest';
import type { Rect } from '../../geometry/geometry';
import { pageSize } from '../../geometry/pageSize';
import { copiesOnPages } from './copiesOnPages';

const page = (id: string, width: number, height: number, rotate = 0) => ({
  id,
  fields: [],
  sheet: { size: pageSize([0, 0, width, height], rotate), rotation: 0 },
});

test.each<[where: string, rect: Rect, wide: Rect, turned: Rect]>([
  ['the lower right corner', [80, 10, 95, 20], [180, 10, 195, 20], [80, 180, 90, 195]],
  ['the upper left corner', [5, 180, 20, 190], [5, 80, 20, 90], [10, 5, 20, 20]],
  ['the middle of the foot', [40, 10, 60, 20], [90, 10, 110, 20], [80, 90, 90, 110]],
])('a field in %s stands there on pages that lie on their side, too', (_, rect, wide, turned) => {
  const pages = [page('a', 100, 200), page('b', 200, 100), page('c', 100, 200, 90), page('d', 100, 200)];
  const copies = copiesOnPages({ id: 'x', kind: 'text', name: 'Paraphes', rect }, 'a', pages, () => []);
  expect(['a', 'b', 'c', 'd'].map(id => copies.get(id)?.[0]?.rect)).toEqual([rect, wide, turned, rect]);
});
