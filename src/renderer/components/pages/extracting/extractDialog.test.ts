import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { viewPosition } from '../../../state/viewer/viewer';
import { pagesWithText } from '../pagesWithText';
import { extractingFeature } from './feature';

vi.mock('../pagesWithText');

test('a search that fails says why, and does not hold up who types the pages instead', async () => {
  const { app, open, select } = playDocuments([extractingFeature]);
  await open('/a.pdf', handmade('A B C'));
  select(0);
  app.command('extract');
  const find = (selector: string) =>
    vi.waitFor(() => document.querySelector<HTMLInputElement>(selector) ?? Promise.reject(new Error(selector)));
  const isReady = async () => !(await find('[role=dialog] .primary')).disabled;

  await type(await find('[aria-label="Texte cherché"]'), 'Arrêté');
  vi.mocked(pagesWithText).mockRejectedValueOnce(new Error('Page illisible'));
  await answer('Extraire des pages', 'Chercher');
  vi.mocked(pagesWithText).mockReturnValueOnce(new Promise(() => {}));
  await answer('Page illisible', 'Chercher');
  const signal = vi.mocked(pagesWithText).mock.lastCall?.[3];
  expect([signal?.aborted, await isReady()]).toEqual([false, false]);
  await type(await find('[aria-label="Pages à extraire"][type=text]'), '2—3');
  expect([signal?.aborted, await isReady()]).toEqual([true, true]);
});

test('the page that the user sees is offered', async () => {
  const { app, open } = playDocuments([extractingFeature]);
  await open('/a.pdf', handmade('A B C'));
  app.set(viewPosition, { current: 2 });
  app.command('extract');
  const field = () => document.querySelector<HTMLInputElement>('[aria-label="Pages à extraire"][type=text]');
  await vi.waitFor(() => expect(field()?.value).toBe('3'));
});
