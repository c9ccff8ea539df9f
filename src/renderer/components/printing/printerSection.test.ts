/*
 * Drives the print dialog through its visible labels and checks the direct-print choices that
 * reach the mocked printPages. The play helper opens a three-page file with a given list of
 * printers and returns helpers that wait for a field and change a list. The tests then give the
 * print command, edit fields, answer the dialog and read the last call. Calls are cleared before
 * each test, so no call from an earlier one can be mistaken for a new print.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { answer, type } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { rememberPrinter, savePrinterProposal } from '../../state/printing';
import { printingFeature } from './feature';
import { printPages } from './printPages';

vi.mock('../../platform/onWindows', () => ({ onWindows: true }));
vi.mock('./PrintPreview', () => ({ PrintPreview: () => null }));
vi.mock('./printPages');

/**
 * The default printer has no trays and the other has two, so a switch between them shows both
 * states of the tray fields.
 */
const PRINTERS = [
  { name: 'Accueil', isDefault: false, sources: ['Haut', 'Bas'] },
  { name: 'Cave', isDefault: true, sources: [] },
];

/**
 * A measures 595 by 842 points, which is A4, and B 842 by 1191, which is A3. This is why a field
 * labelled A3 exists to choose a tray for.
 */
async function play(directPrinters = async () => PRINTERS, catalog = '') {
  const played = playDocuments([printingFeature], { directPrinters });
  await played.open(
    '/a.pdf',
    handmade('A B C', { catalog, B: '/MediaBox[0 0 842 1191]', A: '/MediaBox[0 0 595 842]' }),
  );
  const field = (label: string) =>
    vi.waitFor(() => {
      // A rejected promise makes waitFor try again, so a field that is rendered late is still
      // found.
      const found = [...document.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(label));
      return (
        found?.querySelector<HTMLInputElement & HTMLSelectElement>('input, select') ?? Promise.reject(new Error(label))
      );
    });
  async function choose(label: string, value: string) {
    const list = await field(label);
    list.value = [...list.options].find(({ text }) => text === value)?.value ?? '';
    // React listens at its root, so the event has to bubble to be heard.
    list.dispatchEvent(new Event('change', { bubbles: true }));
  }
  return { ...played, field, choose };
}
beforeEach(() => void vi.mocked(printPages).mockClear());
const printed = () => vi.mocked(printPages).mock.lastCall?.[1];

test('a print goes to the printer and the trays that were chosen', async () => {
  const { app, field, choose } = await play();
  app.command('print');
  (await field('Imprimer directement')).click();
  expect((await field('Imprimante')).selectedOptions[0]?.text).toBe('Cave (par défaut)');
  (await field('Choisir le bac')).click();
  expect(document.body.textContent).toContain('Ce pilote ne déclare pas de bac.');
  await choose('Imprimante', 'Accueil');
  await choose('A3', 'Bas');
  await choose('Recto verso', 'reliure côté long');
  // More than is accepted: the print below is expected to ask for 999 copies.
  await type(await field('Copies'), '1500');
  await answer('Imprimer', 'Annuler');

  // The printer is proposed anew, all else is kept.
  app.command('print');
  expect((await field('Imprimante')).selectedOptions[0]?.text).toBe('Cave (par défaut)');
  await choose('Imprimante', 'Accueil');
  await answer('Imprimer', 'Imprimer');
  await expect
    .poll(() => printed()?.direct)
    .toEqual({
      printer: 'Accueil',
      copies: 999,
      duplex: 'long',
      trays: { A3: 'Bas' },
    });
});

test('a document may ask for trays by size; where no printer is known, the system’s dialog follows', async () => {
  // Neither 0 copies nor a duplex of 2 is usable; 1 and 'none' are expected instead. The tray
  // belongs to Cave, so a print on Accueil gets no trays.
  localStorage.setItem('ostrel.impressionDirecte', '{"on":true,"copies":0,"duplex":2,"trays":{"Cave":{"A4":"Bas"}}}');
  savePrinterProposal('last');
  rememberPrinter('Accueil');
  // Replaced by the resolver once the printers are asked for. Until the test calls it, the list
  // stays pending.
  let know = (_: typeof PRINTERS) => {};
  const { app, field } = await play(
    () => new Promise(resolve => (know = resolve)),
    '/ViewerPreferences<</PickTrayByPDFSize true>>',
  );
  app.command('print');
  // It is only sent once they are there.
  await answer("La boîte d'impression de Windows", 'Imprimer…');
  expect(printed()).toBeUndefined();
  know(PRINTERS);
  await expect.poll(() => printed()?.direct).toEqual({ printer: 'Accueil', copies: 1, duplex: 'none', trays: {} });

  app.command('print');
  const byTray = await field('Choisir le bac');
  expect([byTray.checked, byTray.disabled, byTray.labels?.[0]?.textContent]).toEqual([
    true,
    true,
    'Choisir le bac selon le format de page (demandé par le document)',
  ]);
  (await field('Imprimer directement')).click();
  await answer('L’imprimante Accueil y est proposée.', 'Imprimer…');
  await expect.poll(() => printed()?.direct).toBeUndefined();
});
