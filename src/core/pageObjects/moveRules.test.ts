import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { pageContentBytes } from '../content/pageContent';
import { latin1 } from '../pdf/strings';
import { moveRules } from './moveRules';

test.each([
  ['100 200 m 300 200 l S', '100 180 m 300 180 l S'],
  ['q 2 0 0 2 0 0 cm 50 100 9 5 re W n Q 5 5 m h S', 'q 2 0 0 2 0 0 cm 50 90 9 5 re W n Q 5 5 m h S'],
  [
    'q 0 1 -1 0 0 0 cm 200 -100 m 200 -150 199 -150 205 -300 c f Q',
    'q 0 1 -1 0 0 0 cm 180 -100 m 180 -150 179 -150 185 -300 c f Q',
  ],
  // A part of it lies beside the zone.
  ['100 200 m 500 200 l S', '100 200 m 500 200 l S'],
  ['BT 100 200 Td (100 200 m) Tj ET', 'BT 100 200 Td (100 200 m) Tj ET'],
])('%s becomes %s', async (content, moved) => {
  const { doc } = await opened(handmade('A1', { A1text: `<<>> stream ${content}` }));
  const page = doc.getPage(0);
  await moveRules(page, [{ zone: [90, 190, 310, 210], by: [0, -20] }]);
  expect(latin1(pageContentBytes(page)).replace(/\s+/g, ' ').trim()).toBe(moved);
});
