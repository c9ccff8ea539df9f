import { expect, test } from 'vitest';
import { openFiles } from '../../../../test/engineInNode';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { playWindow } from '../../../../test/playWindow';
import { textMark } from '../../../core/comments/textMarks';
import { duplicatePages } from '../../../core/document/copyPage';
import { addAnnotation } from '../../../core/opening/pageEdits';
import { until } from '../../window/slices';
import { viewPosition } from '../viewer/viewer';
import { documentState } from './document';

const remark = (text: string) => `<</Subtype/Square/Rect[0 0 9 9]/Contents(${text})>>`;

async function play(...files: Uint8Array[]) {
  const { app } = playWindow();
  await openFiles(app, ...files);
  const state = () => app.get(documentState);
  return {
    app,
    state,
    texts: () => state().pages.map(page => page.annotations.map(comment => comment.contents).join()),
    ids: () => state().pages.flatMap(page => page.annotations.map(comment => comment.id)),
    read: () => until(app, documentState, ({ commentsRead }) => commentsRead),
  };
}

const commented = handmade('A B', { A: '/Annots[@remark]', remark: remark('relire') });

test('what a file says joins every state of the document: no change, and also on pages copied before', async () => {
  const { app, state, texts, ids, read } = await play(commented, commented);
  app.doc.markSaved({ name: 'a.pdf' });
  app.doc.update(pages => duplicatePages(pages, new Set(pages.slice(0, 1).map(({ id }) => id))).pages);
  const own = textMark('', 'highlight', { lines: [[0, 0, 9, 9]] }, 'signer');
  app.doc.update(pages => addAnnotation(pages, pages[0]?.id ?? '', own));
  // A save begins.
  const { snapshot } = state();
  expect([texts().join('|'), state().commentsRead]).toEqual(['signer||||', false]);

  await read();
  expect(texts().join('|')).toBe('relire,signer|relire||relire|');
  expect(new Set(ids()).size).toBe(4);
  const before = ids();
  app.doc.undo();
  app.doc.undo();
  expect([texts().join('|'), state().dirty, state().canUndo]).toEqual(['relire||relire|', false, false]);
  app.doc.redo();
  app.doc.redo();
  expect(ids()).toEqual(before);
  app.doc.markSaved({ name: 'a.pdf' }, snapshot);
  expect(state().dirty).toBe(false);

  const { pages } = await app.doc.load([{ name: 'b.pdf', bytes: commented }]);
  app.doc.update(own => [...pages, ...own]);
  await read();
  expect([texts()[0], new Set(ids()).size]).toEqual(['relire', 5]);
});

test('marks that another program has left for redaction come with the comments, and stay in the file', async () => {
  const marked = { A: '/Annots[@remark @mark]', B: '/Annots[@mark]', remark: remark('relire') };
  const mark = '<</Subtype/Redact/Rect[0 0 99 99]/OverlayText(Secret)>>';
  const { app, state, read } = await play(handmade('A B C', { ...marked, mark }));
  app.doc.update(pages => [...pages].reverse());
  await read();
  const marks = () => state().pages.map(page => page.foreignRedactions?.map(({ index }) => index).join());
  expect(marks()).toEqual([undefined, '0', '1']);
  app.doc.undo();
  expect([marks(), state().pristine]).toEqual([['1', '0', undefined], true]);
  const { bytes } = await app.doc.build();
  expect(
    pdfReaders(bytes)
      .everything()
      .match(/OverlayText/g),
  ).toHaveLength(2);
});

test('those in view are there first, the others together', async () => {
  const names = Array.from({ length: 150 }, (_, index) => `P${index}`);
  const all = Object.fromEntries(names.map(name => [name, '/Annots[@remark]']));
  const { app, state, texts, read } = await play(handmade(names.join(' '), { ...all, remark: remark('x') }));
  app.set(viewPosition, { current: 100 });
  const steps: string[] = [];
  let { pages } = state();
  app.subscribe(() => {
    if (pages === state().pages) return;
    pages = state().pages;
    steps.push(
      texts()
        .flatMap((text, index) => (text ? index : []))
        .join(),
    );
  });
  await read();
  expect([steps[0], state().pristine, texts().includes('')]).toEqual(['99,100,101', true, false]);
  expect(steps.length).toBeLessThan(5);
});

test('after a protected save the comments are the same to the window', async () => {
  const bytes = new Uint8Array(protectedByQpdf(commented, '', ['256']));
  const { app, state, ids, read } = await play(bytes);
  await read();
  const before = ids();
  await app.doc.reopen({ name: 'a.pdf', bytes: (await app.doc.build()).bytes }, state().snapshot);
  expect([ids(), state().pages[0]?.takenComments?.length]).toEqual([before, 1]);
});
