import { expect, test, vi } from 'vitest';
import type { Pages } from '../../../core/document/pageList';
import type { DocumentSource } from '../opening/source';
import { readByMany } from './readByMany';

test('a reader that opens the file slowly holds up no pages', async () => {
  vi.spyOn(navigator, 'hardwareConcurrency', 'get').mockReturnValue(8);
  const pages = Array.from({ length: 200 }, (_, pageIndex) => ({ sourceId: 'a', pageIndex })) as unknown as Pages;
  const read: number[] = [];
  let started = 0;
  let openSlowly = () => {};
  const opening = new Promise<void>(resolve => {
    openSlowly = resolve;
  });
  await readByMany<number[]>(pages, {
    source: () => ({ bytes: new Uint8Array(1) }) as DocumentSource,
    signal: new AbortController().signal,
    start() {
      const isFirst = started++ === 0;
      return { open: async () => isFirst || opening, read: async some => some.map(page => page.pageIndex), end() {} };
    },
    async onRead(_, answer) {
      read.push(...answer);
      if (read.length === pages.length) openSlowly();
    },
  });
  expect(started).toBeGreaterThan(1);
  expect(read).toEqual(pages.map(({ pageIndex }) => pageIndex));
});
