// What was done with the pages of several files is still there after a save and after a crash.
import { expect, test } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade, link, outline } from '../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import { defaultTocOptions } from '../../../core/pages/toc/tocOptions';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { until } from '../../window/slices';
import { writeNow } from '../files/saving/autoSave';
import { save } from '../files/saving/save';
import { combine } from '../pages/combining/combine';
import { cropPages } from '../pages/cropping/cropPages';
import { replacePages } from '../pages/replacePages';
import { findToc } from '../pages/toc/openToc';
import { placeToc } from '../pages/toc/placeToc';

const { signal } = new AbortController();

/** What leads to its second page: a link, a bookmark and a named place. */
const file = (name: string) =>
  handmade(`${name}1 ${name}2 ${name}3`, {
    catalog: `/Outlines @outlines/Names<</Dests<</Names[(${name})[@${name}2/Fit]]>>>>`,
    ...outline([`/Title(Suite ${name})/Dest[@${name}2/Fit]`]),
    [`${name}1`]: '/Annots[@toTwo @remark]',
    toTwo: link(`/Dest[@${name}2/Fit]`),
    remark: `<</Subtype/Text/Rect[0 0 9 9]/Contents(relire ${name})/NM(a)/T(Anne)>>`,
  });

async function contentOf(app: AppWindow) {
  const read = pdfReaders((await app.doc.build(undefined, { plain: true })).bytes);
  const { metadata: _, ...carried } = read.carries();
  return { texts: read.pages(), ...carried };
}

test.each(['', 'clef'])('a document with the password "%s"', async password => {
  const copies: Uint8Array[] = [];
  const { app, files, open, select, state, idle } = playDocuments([], {
    recoveryWrite: async (_key, _meta, bytes) => void copies.push(bytes),
  });
  const protect = (bytes: Uint8Array, key: string) => new Uint8Array(protectedByQpdf(bytes, key, ['256']));
  const opening = open('/A.pdf', password ? protect(file('A'), password) : file('A'));
  if (password) await answer('est protégé', 'Ouvrir', password);
  await opening;
  await until(app, documentState, ({ pages }) => pages.length > 0);
  await idle();
  // Another for each test: it is remembered.
  const other = `autre ${password}`;
  files.set('/P.pdf', protect(file('P'), other));

  select(1);
  await replacePages(app, [{ name: 'B.pdf', bytes: file('B') }], undefined, '1');
  const items = [{ key: 'P', name: 'P.pdf', location: '/P.pdf', range: '2-3' }];
  const choice = { items, place: 'end', page: 1, bookmarks: true, keepExtension: false } as const;
  const combining = app.run('assemblage', async app => void (await combine(app, choice, signal)));
  await answer('« P.pdf » est protégé', 'Ouvrir', other);
  await combining;
  const idOf = (at: number) => state().pages[at]?.id ?? '';
  await cropPages(app, new Set([idOf(0)]), { left: 30, top: 0, right: 0, bottom: 10 }, signal);
  await placeToc(app, defaultTocOptions(), { kind: 'before', pageId: idOf(0) }, signal);
  await until(app, documentState, ({ commentsRead }) => commentsRead);

  const before = await contentOf(app);
  expect(before).toMatchObject({
    texts: [expect.stringMatching(/Suite A\s+3\s+P\s+5\s+Suite P\s+5/), 'A1', 'B1', 'A3', 'P2', 'P3'],
    links: expect.arrayContaining(['2 → [p3 /Fit]']),
    bookmarks: ['Suite A → [p3 /Fit]', expect.stringMatching(/^P → \[p5/), ' Suite P → [p5 /Fit]'],
  });
  await writeNow(app);

  const ids = state().pages.map(({ id, annotations }) => [id, annotations.map(({ id }) => id)]);
  for (const _ of ['once', 'again']) {
    expect([await save(app, 'save'), state().dirty]).toEqual([true, false]);
    await until(app, documentState, ({ commentsRead }) => commentsRead);
    expect(state().pages.map(({ id, annotations }) => [id, annotations.map(({ id }) => id)])).toEqual(ids);
    expect([await contentOf(app), (await findToc(app))?.ids]).toEqual([before, new Set([idOf(0)])]);
  }

  const recovered = playDocuments();
  await recovered.app.doc.open([{ name: 'A.pdf', bytes: copies[0] as Uint8Array, password }]);
  expect([await contentOf(recovered.app), (await findToc(recovered.app))?.ids.size]).toEqual([before, 1]);
});
