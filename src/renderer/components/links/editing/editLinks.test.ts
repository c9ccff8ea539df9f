import { expect, test, vi } from 'vitest';
import { richPdf } from '../../../../../test/fixtures/richPdf';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { PageRef } from '../../../../core/document/pageRef';
import type { ReadLink } from '../../../../core/links/linkAnnotations';
import type { NewLink } from '../../../../core/links/newLink';
import { takeLink } from '../../../../core/opening/pageEdits';
import type { DocumentSource } from '../../../pdf/opening/source';
import { readFileLinks } from '../../../pdf/reading/fileLinks';
import { linksUi } from '../../../state/links';
import { chooseTool, toolSettings } from '../../../state/tools';
import { clipboardFeature } from '../../clipboard/feature';
import { linksFeature } from '../feature';
import { arrangeSelected, changeLinks, linksOnPage, nudgeSelected, selectedLinks, selectLinks } from './editLinks';
import { linksOn } from './linksOn';

async function play(bytes: Uint8Array) {
  const played = playDocuments([linksFeature, clipboardFeature]);
  await played.open('/a.pdf', bytes);
  await readFileLinks(played.state().sources[0] as DocumentSource, 0);
  const pageId = (at: number) => played.state().pages[at]?.id ?? '';
  const places = (at = 0) =>
    linksOnPage(played.app, pageId(at)).map(({ id, rect }) => `${id} ${rect.slice(0, 2).join()}`);
  return { ...played, pageId, places };
}

const drawn = (id: string, x: number, more?: Partial<NewLink>): NewLink => ({
  id,
  rect: [x, x, x + 20, x + 10],
  target: { kind: 'command', command: 'NextPage' },
  ...more,
});

test('links are moved, aligned, copied and removed, each in one step of undo; protected ones stay', async () => {
  const { app, pageId, places, state } = await play(richPdf());
  const page = pageId(0);
  const locked = drawn('c', 50, { locked: true });
  changeLinks(app, page, links => [...links, drawn('a', 10), drawn('b', 30), locked]);
  chooseTool(app, 'link');
  selectLinks(app, page, ['b', 'a', 'c']);

  nudgeSelected(app, [1, 0]);
  arrangeSelected(app, 'left');
  expect(places()).toEqual(['a 31,10', 'b 31,30', 'c 50,50']);
  app.doc.undo();
  expect(places()).toEqual(['a 11,10', 'b 31,30', 'c 50,50']);

  app.command('cut');
  await vi.waitFor(() => expect([places(), selectedLinks(app)]).toEqual([['c 50,50'], [locked]]));
  app.command('paste');
  const pasted = () => linksOnPage(app, page).slice(1);
  await vi.waitFor(() =>
    expect(pasted().map(({ rect, locked }) => [rect[0], locked])).toEqual([43, 23, 62].map(x => [x, undefined])),
  );
  app.command('delete');
  await vi.waitFor(() => expect([places(), state().pages.length]).toEqual([['c 50,50'], 2]));

  chooseTool(app, 'select');
  expect(selectedLinks(app)).toEqual([]);
});

test('saved links are the file’s until one is changed, and none is written twice', async () => {
  const first = await play(richPdf());
  const target = { kind: 'page', pageId: first.pageId(1) } as const;
  changeLinks(first.app, first.pageId(0), links => [...links, drawn('a', 10, { target }), drawn('b', 30)]);
  const { app, pageId, places, state } = await play((await first.app.doc.build()).bytes);
  expect([places(), state().pages[0]?.newLinks]).toEqual([['a 10,10', 'b 30,30'], []]);
  expect(linksOnPage(app, pageId(0))[0]?.target).toEqual({ kind: 'page', pageId: pageId(1) });

  selectLinks(app, pageId(0), ['a']);
  nudgeSelected(app, [5, 0]);
  expect([places(), state().pages[0]?.newLinks.length]).toEqual([['b 30,30', 'a 15,10'], 1]);
  const { qpdf } = pdfReaders((await app.doc.build()).bytes);
  expect(qpdf('--json', '--json-key=qpdf').match(/"\/OPdfLink"/g)).toHaveLength(2);
});

test('an author who locks the document keeps its links', async () => {
  const { app, state, said, pageId } = await play(richPdf());
  const [source] = state().sources as [DocumentSource];
  const rights = { modifying: false } as NonNullable<DocumentSource['rights']>;
  Object.assign(source, { rights });
  app.set(linksUi, { clipboard: [drawn('a', 1)] });
  app.doc.correct(pages => pages.map(page => ({ ...page })));
  const refused = () => changeLinks(app, pageId(0), links => [...links, drawn('a', 1)]);
  expect([refused(), said()]).toEqual([false, expect.stringContaining('n’autorise pas « Lien »')]);
  chooseTool(app, 'link');
  expect(app.get(toolSettings).tool).toBe('select');
});

test('a link of another program is offered until it is taken over', async () => {
  const { app, state, pageId } = await play(richPdf());
  const present = () => linksOn(app, state().pages[0] as PageRef);
  const [first, second] = present().foreign as [ReadLink, ReadLink];
  app.doc.update(pages => takeLink(pages, pageId(0), first, first.link));
  expect([present().links.length, present().foreign[0]]).toEqual([1, second]);
});
