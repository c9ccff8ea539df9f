import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { pageContentBytes } from '../content/pageContent';
import type { Rect } from '../geometry/geometry';
import { latin1 } from '../pdf/strings';
import { changeRules } from './changeRules';

const ZONE: Rect = [90, 190, 310, 210];

async function changed(content: string, changes: Parameters<typeof changeRules>[1]) {
  const { doc } = await opened(handmade('A1', { A1text: `<<>> stream ${content}` }));
  const page = doc.getPage(0);
  await changeRules(page, changes);
  const words = latin1(pageContentBytes(page)).replace(/\s+/g, ' ').trim();
  return words === content ? undefined : words.replace(/^q ?| ?Q$/g, '').trim();
}

test.each([
  ['100 200 m 300 200 l S', ''],
  ['100 211 m 300 211 l S', ''],
  ['100 212 m 300 212 l S', undefined],
  ['q 2 0 0 2 0 0 cm 50 100 m 60 100 l b* Q', ''],
  ['100 195 250 5 re f', undefined],
  ['100 195 50 5 re W n 100 195 50 5 re W f', undefined],
  // All that is seen of it lies in the zone.
  ['100 195 50 5 re W n 0 0 600 600 re f', ''],
  // From one zone to another.
  ['100 200 m 500 200 l S 0 0 m 9 9 l S', '0 0 m 9 9 l S'],
])('of %s is left %s', async (content, left) => {
  expect(await changed(content, { erasedZones: [ZONE, [490, 190, 510, 210]] })).toBe(left);
});

test.each([
  ['100 200 m 300 200 l S', '100 180 m 300 180 l S'],
  ['q 2 0 0 2 0 0 cm 50 100 9 5 re W n 5 5 m 9 9 l S Q', 'q 2 0 0 2 0 0 cm 50 90 9 5 re W n 5 5 m 9 9 l S Q'],
  [
    'q 0 1 -1 0 0 0 cm 200 -100 m 200 -150 199 -150 205 -300 c f Q',
    'q 0 1 -1 0 0 0 cm 180 -100 m 180 -150 179 -150 185 -300 c f Q',
  ],
  // With what is seen of it, and its clip.
  ['100 195 50 5 re W n 0 0 600 600 re f', '100 175 50 5 re W n 0 -20 600 600 re f'],
  // A part of it lies beside the zone.
  ['100 200 m 500 200 l S', undefined],
])('moved down, %s becomes %s', async (content, moved) => {
  expect(await changed(content, { movedRules: [{ zone: ZONE, by: [0, -20] }] })).toBe(moved);
});

test('what is drawn beside a row that has grown is drawn out, and what is below it goes down', async () => {
  const parts = [{ zone: [80, 180, 320, 200.5] as Rect, by: [0, -12] as const }];
  const content = '100 200 m 300 200 l S 100 195 200 10 re f 100 208 m 100 194 l S';
  expect(await changed(content, { movedRules: [{ zone: ZONE, by: [0, -20], parts }] })).toBe(
    '100 168 m 300 168 l S 100 163 200 22 re f 100 188 m 100 162 l S',
  );
});

test('the ground of a row goes down with it, though it begins under the rule above', async () => {
  const parts = [{ zone: [80, 180, 320, 200.5] as Rect, by: [0, -12] as const }];
  expect(await changed('100 191 200 10.5 re f', { movedRules: [{ zone: ZONE, by: [0, 0], parts }] })).toBe(
    '100 179 200 10.5 re f',
  );
});
