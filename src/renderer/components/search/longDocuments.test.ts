import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { shareTextOf } from '../../pdf/reading/fileTexts/shareTextOf';
import { createTextReader } from '../../pdf/reading/fileTexts/textReader';
import { NO_CHOICES, searchState } from '../../state/search/search';
import { runSearch } from './runSearch';

const read = vi.hoisted(() => [] as number[]);

vi.mock('../../pdf/reading/fileTexts/startReader', async () => {
  const { createTextReader } = await import('../../pdf/reading/fileTexts/textReader');
  return {
    startReader() {
      const reader = createTextReader();
      const call = (name: 'open' | 'read', ...values: [never, never, never]) => {
        if (name === 'read') read.push(...(values[0] as number[]));
        return reader[name](...values);
      };
      return { call, end() {} };
    },
  };
});

test('a long document is read once: later searches find the same pages in its kept texts', async () => {
  const { app, open } = playDocuments();
  const names = Array.from({ length: 130 }, (_, index) => (index % 10 ? `mot${index}` : `devis${index}`));
  await open('/long.pdf', handmade(names.join(' ')));
  const search = async (query: string) => {
    await runSearch(app, { query, choices: NO_CHOICES });
    return app.get(searchState).results.map(({ pageNumber }) => pageNumber - 1);
  };
  const expected = Array.from({ length: 13 }, (_, index) => index * 10);
  expect(await search('devis')).toEqual(expected);
  const readFirst = read.length;
  expect(readFirst).toBeGreaterThan(0);
  expect(await search('DEVIS')).toEqual(expected);
  expect(read).toHaveLength(readFirst);
});

test('the pictures of a large file are not copied for its search, and its text is there', async () => {
  const bytes = handmade('devis', {
    scan: `<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream ${'x'.repeat(17 * 2 ** 20)}`,
  });
  const file = await shareTextOf(bytes);
  expect(file.blob.size).toBeLessThan(100_000);
  const { open, read } = createTextReader();
  await open(file, undefined, 1);
  expect((await read([0]))[0]?.text).toBe('devis');
});
