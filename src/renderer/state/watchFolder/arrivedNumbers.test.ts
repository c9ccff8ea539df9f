import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { DEFAULT_HEADER_FOOTER } from '../../../core/decorations/headerFooter';
import { giveBackNumbers, seriesOf, takeNumbers } from './arrivedNumbers';

test('files that are converted at the same time never share a number; another start begins another series', async () => {
  const settings = DEFAULT_HEADER_FOOTER;
  const series = seriesOf({ id: 's' }, settings);
  expect(await Promise.all([5, 1, 7].map(pages => takeNumbers(series, pages)))).toEqual([0, 5, 6]);
  const other = seriesOf({ id: 's' }, { ...settings, bates: { ...settings.bates, start: 500 } });
  expect([await takeNumbers(other, 2), await takeNumbers(series, 1)]).toEqual([0, 13]);
  expect([await giveBackNumbers(series, 6, 7), await giveBackNumbers(series, 13, 1)]).toEqual([false, true]);
  expect(await takeNumbers(series, 4)).toBe(13);
});
