/*
 * Plays the page range dialogs in a window with real PDF bytes, by filling the rendered fields and
 * pressing the buttons. `play` opens a document of six pages, A to F, and lets the file picker
 * return a second file, x.pdf. `field` and `choose` find controls by their place in the dialog, so
 * the order of its inputs and lists matters here. The checks look at the saved pages, the
 * selection, the rotations, the labels and the dialog left open.
 */
import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { pageDialogs } from '../../../state/pages/pageDialogs';
import { selection } from '../../../state/selection';
import { positionsOf } from '../arrangePages';
import { pageRangesFeature } from './feature';

/**
 * `bytes` is the content of x.pdf, not of the open document. Each page bears one letter, so a
 * joined string shows pages and order at once.
 */
async function play(bytes = handmade('X Y Z')) {
  const other = { path: '/x.pdf', name: 'x.pdf', bytes };
  const played = playDocuments([pageRangesFeature], { openPdfs: async () => [other] });
  await played.open('/a.pdf', handmade('A B C D E F', { B: '/Rotate 90' }));
  const { app } = played;
  // Builds the PDF and reads it back, so the tests see what a saved file would hold and not just
  // the state.
  async function saved() {
    const { bytes } = await app.doc.build();
    return pdfReaders(bytes).pages().join('');
  }
  // Positions count from 0: [1, 2, 4] stands for pages 2, 3 and 5.
  return { ...played, saved, selected: () => positionsOf(app, app.get(selection).pages) };
}

/**
 * `at` counts from 0 among the dialog's controls of that kind.
 */
const field = (at: number, name: 'input' | 'select' = 'input') =>
  vi.waitFor(() => {
    const found = document.querySelectorAll<HTMLInputElement>(`[role=dialog] ${name}`)[at];
    // The error makes vi.waitFor try again until the control has been rendered.
    if (!found) throw new Error(`no ${name} ${at}`);
    return found;
  });

async function choose(at: number, label: string) {
  const list = (await field(at, 'select')) as unknown as HTMLSelectElement;
  // Found by the text the user sees. A label that isn't in the list gives an empty value.
  list.value = [...list.options].find(({ text }) => text === label)?.value ?? '';
  // Setting `value` from code fires no event, and React listens further up the tree, so the event
  // has to bubble.
  list.dispatchEvent(new Event('change', { bubbles: true }));
  // Lets the render that follows the change happen before the next step looks for fields.
  await new Promise(setImmediate);
}

// The range means pages B, C and E. Duplicating puts the three copies after E, the last of them,
// and selects them: ABCDE, BCE, F at positions 5 to 7. Replacing puts XYZ where B was and drops C
// and E, which leaves A, XYZ, D, F.
test.each<[action: string, button: string, said: string, pages: string, selected: number[]]>([
  ['Sélectionner', 'Appliquer', '3 page(s) sélectionnée(s).', 'ABCDEF', [1, 2, 4]],
  ['Dupliquer', 'Appliquer', '3 page(s) dupliquée(s).', 'ABCDEBCEF', [5, 6, 7]],
  ['Retourner (180°)', 'Appliquer', '3 page(s) tournée(s).', 'ABCDEF', [1, 2, 4]],
  ['Remplacer par les pages d’un autre PDF…', 'Choisir le PDF…', 'de x.pdf', 'AXYZDF', [1, 2, 3]],
])('an action on a range typed with long dashes: %s', async (action, button, sentence, pages, chosen) => {
  const { app, saved, selected, said, idle } = await play();
  app.command('pageRange');
  await type(await field(0), '5, 2—3');
  await choose(0, action);
  await answer('3 page(s).', button);
  await vi.waitFor(() => expect(said()).toContain(sentence));
  await idle();
  expect([await saved(), selected(), app.get(pageDialogs).open]).toEqual([pages, chosen, null]);
});

// x.pdf has three pages, so page 9 can't be found. The message names the file, and the dialog is
// still there to be cancelled.
test('a replacing range that the file lacks leaves the dialog and the document as they are', async () => {
  const { app, state, idle } = await play();
  app.command('pageRange');
  await type(await field(0), '2');
  await choose(0, 'Remplacer par les pages d’un autre PDF…');
  await type(await field(1), '9');
  await answer('1 page(s).', 'Choisir le PDF…');
  await idle();
  await answer('Étendue incompréhensible pour « x.pdf ».', 'Annuler');
  expect(state().dirty).toBe(false);
});

// The first 'Annuler' declines the password question; the second one closes the range dialog,
// which by then gives the reason.
test('the dialog says why a replacing file stays out', async () => {
  const { app, state, idle } = await play(protectedByQpdf(handmade('X'), 'jamais', ['256']));
  app.command('pageRange');
  await type(await field(0), '2');
  await choose(0, 'Remplacer par les pages d’un autre PDF…');
  await answer('1 page(s).', 'Choisir le PDF…');
  await answer('« x.pdf » est protégé', 'Annuler');
  await idle();
  await answer('« x.pdf » reste de côté : il est protégé par un mot de passe.', 'Annuler');
  expect(state().dirty).toBe(false);
});

// B, which its file turns by 90, is the one page of six that counts as portrait, so it alone gets
// a turn.
test('only the pages that are seen in portrait are turned', async () => {
  const { app, state } = await play();
  app.command('rotatePages');
  await field(0);
  // On its way to the lists, the Tab key passes the field for a range.
  document.querySelector<HTMLElement>('[aria-label="Plage de pages"]')?.focus();
  await choose(1, 'Pages en portrait seulement');
  await answer('1 page(s) concernée(s).', 'OK');
  expect(state().pages.map(({ rotation }) => rotation)).toEqual([0, 90, 0, 0, 0, 0]);
});

// Positions 2 and 3 are pages 3 and 4. They get i and ii, and a second range, D5, starts right
// after them so that pages 5 and 6 keep their numbers. Pages 1 and 2 need no range.
test('selected pages get numbers of their own', async () => {
  const { app, state, select } = await play();
  select(2, 3);
  app.set(pageDialogs, { open: 'numberSelection' });
  await choose(0, 'i, ii, iii…');
  await vi.waitFor(() => expect(document.body.textContent).toContain('Aperçu : 1, 2, i, ii, 5, 6'));
  const prefix = [...document.querySelectorAll('[aria-label="Préfixe"]')].at(-1);
  // Enter in a field applies the dialog, with no button pressed.
  prefix?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(state().extras.pageLabels?.map(({ style, start }) => `${style}${start}`)).toEqual(['r1', 'D5']);
});

// Here both answers follow each other without waiting for the window to be idle in between.
test('the dialog says why the other file is left out', async () => {
  const { app, state } = await play(protectedByQpdf(handmade('X'), 'clef', ['256']));
  app.command('pageRange');
  await type(await field(0), '2');
  await choose(0, 'Remplacer par les pages d’un autre PDF…');
  await answer('1 page(s).', 'Choisir le PDF…');
  await answer('« x.pdf » est protégé', 'Annuler');
  await answer('« x.pdf » reste de côté', 'Annuler');
  expect(state().dirty).toBe(false);
});

test('who cancels while the other file is being opened keeps his pages, and the dialog', async () => {
  const { app, state, idle } = await play();
  app.command('pageRange');
  await type(await field(0), '2');
  await choose(0, 'Remplacer par les pages d’un autre PDF…');
  // Taken before the spy is set, so that the mock can call the real one.
  const { load } = app.doc;
  vi.spyOn(app.doc, 'load').mockImplementationOnce(async files => {
    const loaded = await load(files);
    // Cancels when the file is loaded but not yet handed back: the latest moment within loading.
    await answer('Étendue de pages', 'Annuler');
    return loaded;
  });
  await answer('1 page(s).', 'Choisir le PDF…');
  await idle();
  // A single source means that the loaded file was let go again. The cancelling stopped the work,
  // not the dialog.
  expect([state().dirty, state().sources.length, app.get(pageDialogs).open]).toEqual([false, 1, 'pageRange']);
});
