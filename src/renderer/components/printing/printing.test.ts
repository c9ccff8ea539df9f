/*
 * Plays the print dialog with printPages mocked and checks what would be printed, when the dialog
 * shows and which settings outlive it. The play helper opens a three-page file and adds small
 * helpers for keys and for elements that appear late. The tests then give commands and read the
 * mock's calls, the stored settings or the offer to print. Nothing here clears the mock between
 * tests, so a count of prints is compared with one taken just before.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { DEFAULTS, type PrintLayoutSettings } from '../../../core/printing/settings/layoutSettings';
import { documentState } from '../../state/document/document';
import { formFilling } from '../../state/forms/formFilling';
import { readForms } from '../../state/forms/forms';
import { formWidgets } from '../../state/forms/formWidgets';
import { viewArea, viewSettings } from '../../state/viewer/viewer';
import { loadDirectChoices, saveDirectChoices } from './directChoices';
import { printingFeature } from './feature';
import { printOffer, sizeOfPage } from './printOffer';
import { printPages } from './printPages';
import { loadSettings, saveSettings } from './settings/printSettings';

vi.mock('../../pdf/answers/fontRoom', () => ({ fontRoom: () => document }));
vi.mock('./PrintPreview', () => ({ PrintPreview: () => null }));
vi.mock('./printPages');

async function play() {
  const played = playDocuments([printingFeature]);
  await played.open('/a.pdf', handmade('A B C'));
  // The key goes to the focused element, or to the body when there is none, and bubbles up from
  // there as a real one would.
  const press = (key: string) =>
    (document.activeElement ?? document.body).dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    );
  const find = (selector: string) =>
    vi.waitFor(() => document.querySelector<HTMLElement>(selector) ?? Promise.reject(new Error(selector)));
  const isOpen = () => !!document.querySelector('[role=dialog]');
  return { ...played, press, find, isOpen };
}

test('who presses Enter right after Ctrl+P prints, though the dialog is not there yet', async () => {
  const { app, press, isOpen } = await play();
  // flushSync applies the React updates that the command causes before the next line runs. The key
  // then falls into the gap between the command and the dialog, which the check for a closed
  // dialog confirms.
  flushSync(() => app.command('print'));
  expect(isOpen()).toBe(false);
  press('Enter');
  await expect.poll(() => vi.mocked(printPages).mock.lastCall?.[1]).toMatchObject({ pages: [1, 2, 3], dpi: 150 });
  expect(isOpen()).toBe(false);
});

test('an answer that its field refuses is missing on paper: the dialog waits, and names it', async () => {
  const { app, open, press, find } = await play();
  const nom = widget('/FT/Tx/T(date)');
  await open('/b.pdf', handmade('A B', { nom, A: '/Annots[@nom]', catalog: '/AcroForm<</Fields[@nom]>>' }));
  // The widgets are looked up after the forms have been read. Should none be found, the test stops
  // with an error of its own.
  await readForms(app);
  const [page] = app.get(documentState).pages;
  const [field] = page ? (app.get(formWidgets)(page) ?? []) : [];
  if (!page || !field) throw new Error('no field');
  // The refusal is put into the state directly instead of being typed. The alert is expected to
  // name the field by its /T entry, date.
  const refusal = { pageId: page.id, at: 0, widget: field, text: '31/02', message: 'Date impossible', stored: '' };
  app.set(formFilling, { refused: [refusal] });
  const prints = vi.mocked(printPages).mock.calls.length;
  flushSync(() => app.command('print'));
  press('Enter');
  expect((await find('[role=alert]')).textContent).toBe('Réponse(s) à corriger, qui ne seront pas imprimées : date.');
  expect(vi.mocked(printPages).mock.calls.length).toBe(prints);
  await answer('date', 'Imprimer…');
  await expect.poll(() => vi.mocked(printPages).mock.calls.length).toBe(prints + 1);
});

test('a document that is opened to be printed shows the dialog', async () => {
  const { open, isOpen } = await play();
  await open('/b.pdf', handmade('A'), { print: true });
  await expect.poll(isOpen).toBe(true);
});

test('cancelling brings the settings back that were there before, printing keeps the new ones', async () => {
  const { app, press, find } = await play();
  const kept: boolean[] = [];
  // The order matters: Escape has to restore false first, so that the second round starts from
  // false and its click sets true again.
  for (const leave of [() => press('Escape'), () => answer('Imprimer', 'Imprimer…')]) {
    app.command('print');
    (await find('[title^="Seules les réponses"] input')).click();
    expect(loadSettings(app).fieldsOnly).toBe(true);
    await leave();
    kept.push(loadSettings(app).fieldsOnly);
  }
  expect(kept).toEqual([false, true]);

  app.command('print');
  await find('[role=dialog]');
  // Saved past the dialog's own fields while it is open; leaving with Escape must not undo such a
  // change.
  saveSettings(app, { ...loadSettings(app), dpi: 300 });
  press('Escape');
  expect(loadSettings(app).dpi).toBe(300);
});

test('a poster, a booklet and its number of copies end with their document; what the user always wants is kept', async () => {
  const STORED = 'quorvin-pdf.impression';
  // As earlier versions left them.
  localStorage.setItem(STORED, JSON.stringify({ ...DEFAULTS, layout: 'booklet', fieldsOnly: true, sheet: 'A3' }));
  localStorage.setItem('ostrel.impressionDirecte', '{"copies":30,"duplex":"long"}');
  const { app, open, press, find } = await play();
  const set = (changes: Partial<PrintLayoutSettings>) => saveSettings(app, { ...loadSettings(app), ...changes });
  // Of the stored settings the sheet survives, while the booklet and fieldsOnly fall back to their
  // defaults. Likewise 30 copies become 1 and the duplex choice stays.
  expect(loadSettings(app)).toEqual({ ...DEFAULTS, sheet: 'A3' });
  expect(loadDirectChoices(app)).toMatchObject({ copies: 1, duplex: 'long' });

  set({ scaling: 'shrink', dpi: 300 });
  // The poster holds for this document alone: loadSettings answers 'poster', while storage keeps
  // 'shrink', the scaling chosen before it. The scale of 400 is stored all the same.
  set({ scaling: 'poster', posterScale: 400 });
  saveDirectChoices(app, { ...loadDirectChoices(app), copies: 5 });
  const user = { scaling: 'shrink', dpi: 300, posterScale: 400 };
  expect(loadSettings(app)).toMatchObject({ ...user, scaling: 'poster' });
  expect(JSON.parse(localStorage.getItem(STORED) ?? '')).toMatchObject(user);
  // Another scaling that was only tried is none that the user always wants.
  app.command('print');
  await find('[role=dialog]');
  // Found by its visible text. If it were missing, the optional calls would do nothing and the
  // check for 'fit' would fail.
  const fit = [...document.querySelectorAll('option')].find(({ text }) => text === 'Ajuster à la feuille');
  if (fit) fit.selected = true;
  fit?.closest('select')?.dispatchEvent(new Event('change', { bubbles: true }));
  expect(loadSettings(app).scaling).toBe('fit');
  press('Escape');
  expect(loadSettings(app).scaling).toBe('poster');

  // With another document the scaling returns to 'shrink', neither to the poster nor to the 'fit'
  // that was tried, and the 5 copies return to 1.
  await open('/b.pdf', handmade('A'));
  expect(loadSettings(app)).toMatchObject(user);
  expect(loadDirectChoices(app).copies).toBe(1);
});

test('paper is chosen by the real size of what is printed, also of a part and on a large plan', async () => {
  const { app, open } = await play();
  // A user unit of 2 makes each unit of the page two points, so 600 by 400 points are 300 by 200
  // units. The view from 0.25 to 0.75 halves the height to 200, and the rectangle of 100 by 50
  // units becomes 200 by 100 points.
  await open('/plan.pdf', handmade('A', { A: '/UserUnit 2' }));
  const sizeOf = app.get(sizeOfPage);
  expect(sizeOf(1)).toEqual([600, 400]);
  expect(sizeOf(1, { kind: 'view', rect: [0, 0.25, 1, 0.75] })).toEqual([600, 200]);
  expect(sizeOf(1, { kind: 'rect', rect: [50, 50, 150, 100] })).toEqual([200, 100]);
});

// In a view turned by 90 degrees, a band from 0.25 to 0.75 of its height covers the full height of
// the page and the middle half of its width.
test.each([
  [0, [0, 0.25, 1, 0.75]],
  [90, [0.25, 0, 0.75, 1]],
])('the visible part is that of the page, though the view is turned by %i degrees', async (viewRotation, expected) => {
  const { app } = await play();
  const show = (top: number, bottom: number) => {
    app.set(viewSettings, { viewRotation });
    app.set(viewArea, { area: { index: 0, area: [0, top, 1, bottom], others: [] } });
    app.command('print');
    return app.get(printOffer).view;
  };
  // From 0.005 to 1 nearly the whole page is visible, and null is expected: so little missing does
  // not count as a part.
  expect([show(0.25, 0.75), show(0.005, 1)]).toEqual([expected, null]);
});
