import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { openFiles } from '../../../../test/engineInNode';
import { handmade } from '../../../../test/fixtures/handmade';
import { photograph } from '../../../../test/fixtures/photograph';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { playWindow } from '../../../../test/playWindow';
import type { AddedObject } from '../../../core/addedObjects/addedObject';
import { DEFAULT_TEXT_STYLE } from '../../../core/textStyle/textStyle';
import { binaries } from '../../state/comments/comments';
import { documentState } from '../../state/document/document';
import { redactionTraces } from '../../state/redaction/redactionTraces';
import { selection } from '../../state/selection';
import { pageDragListeners } from './pageDrags';

const fixed = () => protectedByQpdf(handmade('A B'), '', ['256', '--assemble=n']);

/** The first page is selected. The other window offers a page "X", and has moved whatever it was given. */
async function play(file = handmade('A B'), offered = handmade('X')) {
  const pageClipPut = vi.fn(async (_token: string, _pdf: Uint8Array, _removedTexts: readonly string[]) => {});
  const pageClipDone = vi.fn(async () => {});
  const { app, said } = playWindow([], {
    pageClipPut,
    pageClipDone,
    pageClipGet: async () => offered,
    pageClipRedacted: async () => ['Dupont'],
    pageClipOutcome: async () => 'move',
  });
  await openFiles(app, file);
  const ids = app.get(documentState).pages.map(({ id }) => id);
  app.set(selection, { pages: new Set(ids.slice(0, 1)) });
  const shown = async () =>
    pdfReaders((await app.doc.build()).bytes)
      .pages()
      .join('');
  return { app, said, ids, shown, pageClipPut, pageClipDone, drags: pageDragListeners(app) };
}

test('dragged pages are built for another window, but not for a new order', async () => {
  const { app, ids, shown, drags, pageClipPut } = await play();
  app.set(redactionTraces, { removed: ['Durand'] });
  drags.onDragOut?.('here', ids.slice(0, 1));
  drags.onMove(1);
  expect(app.get(documentState).dirty).toBe(false);
  drags.onMove(2);
  drags.onDragOut?.('away', ids.slice(1));
  expect(await shown()).toBe('BA');
  await vi.waitFor(() => expect(pageClipPut).toHaveBeenCalled());
  expect(pageClipPut.mock.calls.map(([token, pdf, words]) => [token, pdfReaders(pdf).pages(), words])).toEqual([
    ['away', ['B'], ['Durand']],
  ]);
});

test.each([
  ['are inserted', () => undefined, 'AXB', '1 page(s) déplacée(s) depuis', 1],
  ['are refused for an author who forbids it', fixed, 'AB', 'interdit d’y ajouter', 0],
])('pages of another window %s', async (_, file, pages, sentence, confirmations) => {
  const { app, drags, said, shown, pageClipDone } = await play(file());
  const zone = { kind: 'ignore', rect: [1, 2, 3, 4] };
  drags.onDropForeign?.('token', 1, true, JSON.stringify([[zone, { ...zone, rect: [1, 'x'] }]]));
  await vi.waitFor(() => expect(said()).toContain(sentence));
  expect([await shown(), pageClipDone.mock.calls.length]).toEqual([pages, confirmations]);
  // What was redacted where they come from may still stand on them.
  expect(app.get(redactionTraces).removed).toEqual(confirmations ? ['Dupont'] : []);
  const { recognitionZones = {} } = app.get(documentState).extras;
  expect(Object.values(recognitionZones).flat()).toEqual(confirmations ? [expect.objectContaining(zone)] : []);
});

test.each([
  ['leave', () => undefined, 1, 'B', 'déplacée(s) vers'],
  ['stay when they are all', () => undefined, 2, 'AB', 'garde au moins une page'],
  ['stay for an author who forbids it', fixed, 1, 'AB', 'ne permet pas de retirer'],
])('pages that another window has taken %s', async (_, file, count, pages, sentence) => {
  const { drags, ids, said, shown } = await play(file());
  drags.onDragDone?.('token', ids.slice(0, count));
  await vi.waitFor(() => expect(said()).toContain(sentence));
  expect(await shown()).toBe(pages);
});

test('pages of a protected document come with its password, and with the one that lifts what its author forbids', async () => {
  const locked = protectedByQpdf(handmade('X'), 'clé', ['256', '--extract=n']);
  const { drags, said, shown, pageClipDone } = await play(undefined, locked);
  drags.onDropForeign?.('token', 1, true, '');
  await answer('est protégé par un mot de passe', 'Ouvrir', 'clé');
  await answer('a limité ce que vous pouvez en faire', 'Lever les restrictions', 'owner');
  await vi.waitFor(() => expect(said()).toContain('1 page(s) déplacée(s) depuis'));
  expect([await shown(), pageClipDone.mock.calls]).toEqual(['AXB', [['token', true]]]);
});

test('what was added to dragged pages comes with them, once, also after the next save', async () => {
  const place = { rect: [36, 48, 84, 72], rotation: 0, opacity: 1 } as const;
  const objects: AddedObject[] = [
    { ...place, id: 'photo', kind: 'image', format: 'jpg', binary: binaries.keep(photograph(1)) },
    { ...place, id: 'text', kind: 'text', text: 'Été', style: DEFAULT_TEXT_STYLE },
    { ...place, id: 'arrow', kind: 'shape', shape: 'arrow', width: 1, stroke: [1, 0, 0] },
  ];
  const from = await play();
  from.app.doc.update(pages => pages.map((page, index) => (index ? page : { ...page, objects })));
  from.drags.onDragOut?.('away', from.ids);
  await vi.waitFor(() => expect(from.pageClipPut).toHaveBeenCalled());

  const to = await play(handmade('C D'), from.pageClipPut.mock.calls[0]?.[1]);
  to.drags.onDropForeign?.('token', 1, false, '');
  await vi.waitFor(() => expect(to.said()).toContain('2 page(s) copiée(s) depuis'));
  for (let round = 0; round < 2; round++) {
    const { bytes } = await to.app.doc.build();
    const { pages, everything } = pdfReaders(bytes);
    expect(pages().map(text => text.replace(/\s+/g, ' '))).toEqual(['C', 'A Été', 'B', 'D']);
    expect(everything().match(/\/Subtype \/Image/g)).toHaveLength(1);
    await openFiles(to.app, bytes);
    await vi.waitFor(() => expect(to.app.get(documentState).commentsRead).toBe(true));
    expect(to.app.get(documentState).pages.map(({ objects }) => objects.map(({ id }) => id))).toEqual([
      [],
      ['photo', 'text', 'arrow'],
      [],
      [],
    ]);
  }
});
