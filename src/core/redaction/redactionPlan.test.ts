import { expect, test } from 'vitest';
import type { Pages } from '../document/pageList';
import { pagesFromSource } from '../document/pageRef';
import type { Rect } from '../geometry/geometry';
import { type RedactionTarget, redactionPlan } from './redactionPlan';

const at = (x: number): Rect => [x, 0, x + 1, 1];
const mark = (...xs: number[]) => ({
  rects: xs.map(at),
  text: '',
  look: null,
  note: { author: '', created: '' },
  index: 0,
});
const [first, second] = pagesFromSource('s', 2) as [Pages[number], Pages[number]];
const PAGES: Pages = [
  { ...first, id: 'a', redactions: [at(1), at(2)], foreignRedactions: [mark(5), mark(6, 7)] },
  { ...second, id: 'b', redactions: [at(3)] },
];
/** The zones of each page by their places, and how many marks are still another program's. */
const shown = (pages: Pages) =>
  pages.map(page => `${page.redactions.map(([x]) => x).join('')}+${page.foreignRedactions?.length ?? 0}`).join(' ');

test.each<[string, RedactionTarget | undefined, number, string, string]>([
  ['everything', undefined, 5, '12567+0 3+0', '+2 +0'],
  ['one zone', { pageId: 'a', zone: 1 }, 1, '2+2 +0', '1+2 3+0'],
  ['one mark with two rectangles', { pageId: 'a', mark: 1 }, 1, '67+1 +0', '12+2 3+0'],
  ['a zone that is gone', { pageId: 'b', zone: 1 }, 0, '+2 +0', '12+2 3+0'],
])('%s is applied, and the rest stays marked', (_, target, count, toBuild, after) => {
  const plan = redactionPlan(PAGES, target);
  expect([plan.count, shown(plan.toBuild), shown(plan.after)]).toEqual([count, toBuild, after]);
});

test('zones that lie on each other, as along a slanting name, count as one; those of lines above each other don’t', () => {
  const redactions: Rect[] = [
    [0, 0, 10, 10],
    [8, 6, 18, 16],
    [40, 0, 50, 10],
    [40, 9.8, 50, 20],
  ];
  expect(redactionPlan([{ ...first, redactions }]).count).toBe(3);
});
