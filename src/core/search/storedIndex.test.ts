import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { savePdf } from '../pdf/savePdf';
import type { IndexedContent } from './embeddedIndex';
import { embeddedIndexOf, readEmbeddedIndex } from './storedIndex';

const CONTENT = {
  pages: ['un', 'deux', 'trois'],
  bookmarks: [1, 2, null].map(page => ({ title: `vers ${page}`, page })),
};

async function indexed(content: IndexedContent) {
  const { pages, save } = await opened(handmade('A1 A2 A3'));
  const embeddedIndex = { created: '2026-01-01', pageIds: pages.map(page => page.id), content };
  return opened((await save(undefined, { embeddedIndex })).bytes);
}

test('the index follows the pages from save to save, and has nothing of one that is gone', async () => {
  const document = await indexed({ ...CONTENT, attachments: ['salaires.xlsx'] });
  const pages = ['trois', 'un', ''];
  const bookmarks = [{ title: 'vers 1', page: 2 }];
  const { bytes } = await document.save([2, 0, 0]);
  expect(await embeddedIndexOf(bytes)).toEqual({ pages, bookmarks, attachments: ['salaires.xlsx'] });
  const extract = await document.save([2, 0, 0], {}, { isExtract: true });
  expect(await embeddedIndexOf(extract.bytes)).toEqual({ pages, bookmarks });
});

test('an index with answers is not written for a part of the document', async () => {
  const { bytes } = await (await indexed({ ...CONTENT, fields: ['secret'] })).save([0]);
  expect(readEmbeddedIndex((await opened(bytes)).doc)).toBeNull();
});

test('once another program has saved the file, its index is not taken over and not carried', async () => {
  const { doc } = await indexed(CONTENT);
  doc.setModificationDate(new Date(0));
  const stale = await opened(await savePdf(doc));
  expect(readEmbeddedIndex(stale.doc)).toMatchObject({ kind: 'ours', valid: false });
  expect((await stale.save()).everything()).not.toContain('trois');
});
