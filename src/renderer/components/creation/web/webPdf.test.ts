/*
 * Drives the dialog from its command to the opened document, with the platform's converters played
 * by mocks. One test goes through refused addresses and typed margins for a single page, the other
 * ends a site by Escape.
 */
import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Desktop } from '../../../../bridge/contract';
import { parseJson } from '../../../../shared/json';
import { webPdfFeature } from './feature';

/**
 * Finds an input by how its label begins. The dialog must be shown already: the cast hides that
 * nothing may be found.
 */
const field = (label: string) =>
  [...document.querySelectorAll('[role=dialog] label')]
    .find(({ textContent }) => textContent?.startsWith(label))
    ?.querySelector('input') as HTMLInputElement;
const stored = () => parseJson(localStorage.getItem('quorvin-pdf.webPdf') ?? undefined);
const TITLE = 'Créer un PDF depuis une page web';

function openDialog(members: Partial<Desktop> = {}) {
  const played = playDocuments([webPdfFeature], members);
  played.app.command('fromWeb');
  return played;
}

test('a page becomes a new document, made with what was chosen', async () => {
  const webToPdf = vi.fn(async () => ({ bytes: handmade('A') }));
  const { said, state, ready } = openDialog({ webToPdf });
  await ready();
  await answer(TITLE, 'Créer', 'site.example');
  expect(document.querySelector('.trouble')?.textContent).toContain('Adresse incorrecte');
  await answer(TITLE, 'Créer', 'ftp://site.example');
  expect(document.querySelector('.trouble')?.textContent).toContain('Adresse web attendue');

  // Both fields are brought into their range of 0 to 40: 55 comes out as 40, and the emptied field
  // as 0. The two that aren't touched stay at 10.
  await type(field('Gauche'), '55');
  await type(field('Haut'), '');
  // Pasted behind what stood there.
  await answer(TITLE, 'Créer', 'https://http://site.example/a?b#c');
  await vi.waitFor(() => expect(said()).toContain('convertie en PDF (site.example.pdf)'));
  const sides = { margins: 0, marginTop: 0, marginBottom: 10, marginLeft: 40, marginRight: 10 };
  const options = { landscape: false, fitWidth: true, singlePage: false, ...sides };
  expect(webToPdf).toHaveBeenCalledWith(
    { kind: 'url', url: 'http://site.example/a?b#c' },
    options,
    expect.any(AbortSignal),
  );
  expect(stored()).toEqual(options);
  expect([state().file?.name, document.querySelector('[role=dialog]')]).toEqual(['site.example.pdf', null]);
});

test('Escape ends a site, and the pages that there are get a bookmark each', async () => {
  // Stored before the dialog opens, as it reads the options when it is first rendered. The
  // threshold of a wrong type doesn't cost the other keys: `levels` and `margins` still reach the
  // converter, as the last line checks.
  localStorage.setItem('quorvin-pdf.webPdf', '{"levels":2,"margins":12,"landscapeBelow":"x"}');
  let stop = () => {};
  // Stays pending until `webStop` resolves it, so that the site ends through Escape and not by
  // itself.
  const site = new Promise<void>(resolve => {
    stop = resolve;
  });
  const page = (title: string) => ({ title, url: '', bytes: handmade('P') });
  const webSiteToPdf = vi.fn<Desktop['webSiteToPdf']>(async () => {
    await site;
    return { pages: [page('Accueil.pdf'), page('B')], stopped: true };
  });
  const { app, said, ready } = openDialog({
    webSiteToPdf,
    webStop: () => stop(),
    // Reports 2 of 5 pages as soon as it is listened to. With none done, Escape would cancel and
    // no page would be kept.
    onWebProgress(tell) {
      tell(2, 5);
      return () => {};
    },
  });
  await ready();
  await answer(TITLE, 'Créer', 'https://site.example');
  await vi.waitFor(() => expect(webSiteToPdf).toHaveBeenCalled());
  dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', cancelable: true }));
  await vi.waitFor(() => expect(said()).toMatch(/^Arrêté : 2 page/));
  const { bookmarks } = pdfReaders((await app.doc.build()).bytes).carries();
  // Cuts what follows the title down to the page, as in 'B p2'. The order shows that the pages are
  // combined as they came.
  expect(bookmarks.map(line => line.replace(/ →.*(p\d).*/, ' $1'))).toEqual(['Accueil.pdf p1', 'B p2']);
  expect(webSiteToPdf.mock.lastCall?.[1]).toMatchObject({ levels: 2, margins: 12 });
});
