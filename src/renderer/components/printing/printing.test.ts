import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { viewArea, viewSettings } from '../../state/viewer';
import { printingFeature } from './feature';
import { printOffer } from './printOffer';
import { printPages } from './printPages';
import { loadSettings, saveSettings } from './settings/printSettings';

vi.mock('../../pdf/answers/fontRoom', () => ({ fontRoom: () => document }));
vi.mock('./PrintPreview', () => ({ PrintPreview: () => null }));
vi.mock('./printPages');

async function play() {
  const played = playDocuments([printingFeature]);
  await played.open('/a.pdf', handmade('A B C'));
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
  flushSync(() => app.command('print'));
  expect(isOpen()).toBe(false);
  press('Enter');
  await expect.poll(() => vi.mocked(printPages).mock.lastCall?.[1]).toMatchObject({ pages: [1, 2, 3], dpi: 150 });
  expect(isOpen()).toBe(false);
});

test('a document that is opened to be printed shows the dialog', async () => {
  const { open, isOpen } = await play();
  await open('/b.pdf', handmade('A'), { print: true });
  await expect.poll(isOpen).toBe(true);
});

test('cancelling brings the settings back that were there before, printing keeps the new ones', async () => {
  const { app, press, find } = await play();
  const kept: boolean[] = [];
  for (const leave of [() => press('Escape'), () => answer('Imprimer', 'Imprimer…')]) {
    app.command('print');
    (await find('[title^="Seules les réponses"] input')).click();
    expect(loadSettings().fieldsOnly).toBe(true);
    await leave();
    kept.push(loadSettings().fieldsOnly);
  }
  expect(kept).toEqual([false, true]);

  app.command('print');
  await find('[role=dialog]');
  saveSettings({ ...loadSettings(), dpi: 300 });
  press('Escape');
  expect(loadSettings().dpi).toBe(300);
});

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
  expect([show(0.25, 0.75), show(0.005, 1)]).toEqual([expected, null]);
});
