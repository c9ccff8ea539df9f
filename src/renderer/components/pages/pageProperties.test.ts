import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import { pagesUi } from '../../state/pages/pages';

const shownDialog = () =>
  vi.waitFor(() => {
    const dialog = document.querySelector('[role=dialog]');
    if (!dialog) throw new Error('there is no dialog');
    return dialog;
  });

test('the actions of a page are read, also those set here before the last save, and can be removed', async () => {
  const { app, files, open, state, reverse, idle } = playDocuments();
  await open('/a.pdf', handmade('A B', { A: '/Rotate 90/AA<</O<</S/GoTo/D[@B/Fit]>>/C<</S/JavaScript/JS(x)>>>>' }));
  reverse();

  /** Of the page that was the file's first. Answers what the dialog shows, and leaves it with these choices. */
  async function choose(...kinds: (string | undefined)[]) {
    app.set(pagesUi, { properties: state().pages[1]?.id ?? null });
    const dialog = await shownDialog();
    const lists = [...dialog.querySelectorAll('select')];
    const shown = [
      dialog.querySelector('p')?.textContent,
      ...lists.map(list => list.selectedOptions[0]?.textContent),
      dialog.querySelector<HTMLInputElement>('[role=spinbutton]')?.value,
    ];
    for (const [index, kind] of kinds.entries()) {
      const list = dialog.querySelectorAll('.section')[index]?.querySelector('select');
      const option = [...(list?.options ?? [])].find(({ textContent }) => textContent === kind);
      if (!list || !option) continue;
      list.value = option.value;
      flushSync(() => list.dispatchEvent(new Event('change', { bubbles: true })));
    }
    flushSync(() => dialog.querySelector<HTMLButtonElement>('.primary')?.click());
    return shown;
  }
  async function saved() {
    app.command('save');
    await idle();
    return pdfReaders(files.get('/a.pdf') ?? new Uint8Array()).carries().scripts;
  }

  const size = 'Format : 7,1 cm × 10,6 cm — tournée de 90°';
  expect(await choose()).toEqual([size, 'Aller à une page', '', '1']);

  await choose('Commande du lecteur', 'Aucune');
  expect(await saved()).toEqual(['/AA </O </N /Print /S /Named>>']);
  expect(await choose('Aucune')).toEqual([size, 'Commande du lecteur', 'Imprimer', 'Aucune', undefined]);
  expect(await saved()).toEqual([]);
  expect(await choose()).toEqual([size, 'Aucune', 'Aucune', undefined]);

  // Its address is still to be typed.
  await choose('Ouvrir une adresse web');
  expect(document.querySelector('[role=dialog] [role=alert]')?.textContent).toContain('Adresse non valable');
  expect(state().dirty).toBe(false);
});

test('the size of a large plan is told in its own units', async () => {
  const { app, open, state } = playDocuments();
  await open('/a.pdf', handmade('A', { A: '/UserUnit 10' }));
  app.set(pagesUi, { properties: state().pages[0]?.id ?? null });
  expect((await shownDialog()).querySelector('p')?.textContent).toContain('105,8 cm × 70,6 cm');
});
