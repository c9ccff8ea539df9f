import { expect, onTestFinished, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { handmade, outline } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { PageRef } from '../../../../core/document/pageRef';
import { defaultTocOptions } from '../../../../core/pages/toc/tocOptions';
import { DEFAULT_TEXT_STYLE } from '../../../../core/textStyle/textStyle';
import type { DocumentSource } from '../../../pdf/opening/source';
import type { FoundToc } from '../../../state/pages/toc';
import { selection } from '../../../state/selection';
import { mainViewer, type ViewerHandle } from '../../../state/viewer/viewer';
import LinkLayer from '../../links/LinkLayer';
import { findToc } from './openToc';
import { deleteToc, exportToc, placeToc } from './placeToc';
import { tocFormats } from './tocFormats';

const options = defaultTocOptions();
const { signal } = new AbortController();

async function play(members?: Parameters<typeof playDocuments>[1]) {
  const played = playDocuments([], members);
  const { app, state, open } = played;
  const items = ['A', 'B', 'C'].map(name => `/Title(Partie ${name})/Dest[@${name}/Fit]`);
  await open('/a.pdf', handmade('A B C', { catalog: '/Outlines @outlines', ...outline(items) }));
  const pageIds = () => state().pages.map(({ id }) => id);
  const placeBefore = (page: number) =>
    placeToc(app, options, { kind: 'before', pageId: pageIds()[page - 1] ?? '' }, signal);
  return { ...played, placeBefore, pageIds, found: async () => (await findToc(app)) as FoundToc };
}

const textOf = (bytes: Uint8Array) =>
  pdfReaders(bytes)
    .pages()
    .map(text => text.split(/\s*\n\s*/).join(' '));

test('a table is found again in the saved file, and made anew after pages have moved', async () => {
  const { app, placeBefore, open, said, found, pageIds } = await play();
  await placeBefore(1);
  expect([said(), app.get(selection).pages]).toEqual([
    'Table des matières insérée : 1 page(s), 3 ligne(s).',
    new Set([pageIds()[0]]),
  ]);
  const { bytes } = await app.doc.build();
  expect(textOf(bytes)).toEqual(['Table des matières Partie A 2 Partie B 3 Partie C 4', 'A', 'B', 'C']);

  app.doc.markSaved({ name: 'a.pdf' });
  await open('/b.pdf', bytes);
  app.doc.update(([toc, a, b, c]) => [c, toc, b, a] as PageRef[]);
  const led = { id: 'x', title: 'La table', pageId: pageIds()[1] as string, open: false, children: [] };
  app.doc.updateExtras(extras => ({
    ...extras,
    outline: [led, { ...led, id: 'y', title: 'B', pageId: pageIds()[2] as string }],
  }));
  await placeToc(app, options, { kind: 'replace', ids: (await found()).ids }, signal);
  const again = (await app.doc.build()).bytes;
  expect(textOf(again)).toEqual(['C', 'Table des matières B 3', 'B', 'A']);
  const { links, bookmarks } = pdfReaders(again).carries();
  expect(links).toEqual(['2 → [p3 /XYZ 0 200 null]']);
  expect(bookmarks.join()).toContain('La table → [p2');
});

test('what users have put on a table is on the renewed one, also once the file was saved', async () => {
  const { app, placeBefore, open, found, state } = await play();
  await placeBefore(1);
  const field = { id: 'f', kind: 'text', name: 'Paraphes', rect: [50, 20, 90, 40], sameAs: true } as const;
  const seen = DEFAULT_TEXT_STYLE;
  app.doc.update(([toc, a, ...rest]) => [
    {
      ...(toc as PageRef),
      fields: [field, { ...field, id: 'v', name: 'Visa', rect: [50, 50, 90, 60], sameAs: false }],
      objects: [{ kind: 'text', id: 'o', rotation: 0, rect: [10, 60, 90, 80], text: 'Vu', style: seen }],
    },
    { ...(a as PageRef), fields: [{ ...field, id: 'g' }] },
    ...rest,
  ]);
  app.doc.updateExtras(extras => ({ ...extras, formValues: { Paraphes: 'HQ', Visa: 'lu' } }));
  const { bytes } = await app.doc.build();
  app.doc.markSaved({ name: 'a.pdf' });
  await open('/b.pdf', bytes);
  const { fields } = pdfReaders(bytes).carries();
  expect(fields).toHaveLength(3);
  await placeToc(app, options, { kind: 'replace', ids: (await found()).ids }, signal);
  expect(state().pages[0]?.objects).toMatchObject([{ text: 'Vu' }]);
  const again = pdfReaders((await app.doc.build()).bytes);
  expect(again.carries().fields).toEqual(fields);
  expect(again.pages()[0]).toContain('Vu');
});

test('its numbers are those of the pages as they stand when it comes among them', async () => {
  const { app, placeBefore, reverse } = await play();
  const { load } = app.doc;
  vi.spyOn(app.doc, 'load').mockImplementationOnce(async files => {
    const loaded = await load(files);
    reverse();
    return loaded;
  });
  await placeBefore(1);
  const { bytes } = await app.doc.build();
  expect(textOf(bytes)).toEqual(['C', 'B', 'Table des matières Partie A 4 Partie B 2 Partie C 1', 'A']);
});

test('a line leads to its page before anything is saved', async () => {
  const { app, placeBefore, state } = await play();
  const showPage = vi.fn();
  app.set(mainViewer, { handle: { showPage, scrollToPage() {} } as unknown as ViewerHandle });
  await placeBefore(3);
  const page = state().pages[2] as PageRef;
  const source = app.doc.source(page.sourceId) as DocumentSource;
  const host = draw(app, <LinkLayer page={page} source={source} scale={1} />);
  const links = await vi.waitFor(() => {
    const links = [...host.querySelectorAll<HTMLElement>('[role=link]')];
    expect(links.map(link => link.title)).toEqual([1, 2, 4].map(number => `Aller à la page ${number}`));
    return links;
  });
  links[2]?.click();
  expect(showPage.mock.calls).toEqual([[3, null]]);
});

test('a table is exported alone, and deleted unless it is the whole document', async () => {
  const { app, placeBefore, found, files, pageIds, said } = await play({ chooseSavePath: async () => '/table.pdf' });
  await placeBefore(1);
  const table = await found();
  await app.run('export', app => exportToc(app, table));
  expect(said()).toBe('Table des matières exportée vers /table.pdf');
  const exported = pdfReaders(files.get('/table.pdf') as Uint8Array);
  expect([exported.pages().length, exported.carries().links, exported.carries().bookmarks]).toEqual([1, [], []]);

  app.doc.update(pages => pages.slice(0, 1));
  expect([deleteToc(app, table), pageIds()]).toEqual([expect.stringContaining('au moins une page'), [...table.ids]]);
  app.doc.undo();
  expect([deleteToc(app, table), pageIds().length]).toEqual([undefined, 3]);
});

test('formats that someone has damaged are left out or mended', () => {
  onTestFinished(() => localStorage.clear());
  const { indent, ...older } = options;
  tocFormats.change(
    () => [{ name: 'a', options }, null, { name: 5, options }, { name: 'b' }, { name: 'c', options: older }] as never,
  );
  expect(tocFormats.load()).toEqual([
    { name: 'a', options },
    { name: 'c', options },
  ]);
});

test('a table that is a document of its own counts as unsaved', async () => {
  const { app } = await play();
  const open = vi.spyOn(app.platform.tabs, 'open').mockResolvedValue();
  await placeToc(app, options, { kind: 'new' }, signal);
  expect(open.mock.lastCall?.[0]).toMatchObject([[{ name: 'Table des matières.pdf', unsaved: true }]]);
});
