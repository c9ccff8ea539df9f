import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { pageContentBytes } from '../content/pageContent';
import { latin1 } from '../pdf/strings';
import { eraseRules } from './eraseRules';

test.each([
  ['100 200 m 300 200 l S', '100 200 m 300 200 l n'],
  ['100 211 m 300 211 l S', '100 211 m 300 211 l n'],
  ['100 212 m 300 212 l S', undefined],
  ['q 2 0 0 2 0 0 cm 50 100 m 60 100 l b* Q', 'q 2 0 0 2 0 0 cm 50 100 m 60 100 l n  Q'],
  ['100 195 250 5 re f', undefined],
  ['100 195 50 5 re W n 100 195 50 5 re W f', undefined],
  // From one zone to another.
  ['100 200 m 500 200 l S 0 0 m 9 9 l S', '100 200 m 500 200 l n 0 0 m 9 9 l S'],
])('of %s is left %s', async (content, left) => {
  const { doc } = await opened(handmade('A1', { A1text: `<<>> stream ${content}` }));
  const page = doc.getPage(0);
  const erased = await eraseRules(page, [
    [90, 190, 310, 210],
    [490, 190, 510, 210],
  ]);
  expect([erased, latin1(pageContentBytes(page)).trim()]).toEqual([left ? 1 : 0, left ?? content]);
});
