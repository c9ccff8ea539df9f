/*
 * Checks that settlePortfolios waits for the facts of the files, asks when a portfolio turns up
 * late, and stays silent when the choice had been on offer.
 */
import { expect, test, vi } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { batesChoices } from '../../state/bates/batesDialog';
import { noteBatesFacts } from '../../state/bates/batesFacts';
import { settlePortfolios } from './settlePortfolios';

test('a portfolio that shows itself only after the start is asked about; one that was offered isn’t', async () => {
  const { app } = playWindow();
  const files = [
    { name: 'a.pdf', location: 'a' },
    { name: 'dossier.pdf', location: 'b' },
  ];
  const settle = (wasOffered: boolean) => settlePortfolios(app, files, wasOffered, new AbortController().signal);
  // Started before any facts are noted, so the promise is still pending while both files become
  // known below.
  const settled = settle(false);
  noteBatesFacts(app, 'a', { pages: 1 });
  noteBatesFacts(app, 'b', { pages: 1, portfolio: 3, inside: { pages: 9 } });
  // The question is drawn only after the waiting promise has gone on, hence the polling.
  const inside = await vi.waitUntil(() =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.startsWith('Numéroter à la suite')),
  );
  inside.click();
  expect([await settled, app.get(batesChoices).portfolios]).toEqual([true, true]);
  // With the tick taken away, false can only mean that the portfolio stays unnumbered inside
  // without a new question.
  app.set(batesChoices, { portfolios: false });
  expect(await settle(true)).toBe(false);
});
