import 'fake-indexeddb/auto';
import '../../../../test/webLocks';
import { expect, test } from 'vitest';
import { jobRepeated } from '../../../core/bates/jobRepeated';
import { resumeAfter, seriesKey } from '../../../core/bates/resume';
import { DEFAULT_HEADER_FOOTER } from '../../../core/decorations/headerFooter';
import { loadResume, saveResume } from '../bates/resume';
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

test('a sequence that batches use as well gives no number twice', async () => {
  const settings = { ...DEFAULT_HEADER_FOOTER, bates: { prefix: 'DOS-', start: 1, digits: 6 } };
  const series = seriesOf({ id: 'nuit' }, settings);
  const next = async () => jobRepeated(settings, await loadResume())?.[1].start;
  expect([await takeNumbers(series, 5, settings), await next()]).toEqual([0, 6]);
  await saveResume(seriesKey(settings), resumeAfter(settings, 12));
  expect(await giveBackNumbers(series, 0, 5, settings)).toBe(false);
  expect([await takeNumbers(series, 3, settings), await next()]).toEqual([12, 16]);
  expect([await giveBackNumbers(series, 12, 3, settings), await next()]).toEqual([true, 13]);
});
