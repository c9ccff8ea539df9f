/*
 * Puts a display setting, a cached one and an unrelated one into localStorage, then checks all
 * stored values after two entries into the safe display and after two exits.
 */
import { expect, onTestFinished, test } from 'vitest';
import { enterSafeDisplay, leaveSafeDisplay } from './displaySettings';

test('a safe start sets the display aside in each of its tabs, and the next start gives it back', () => {
  onTestFinished(() => localStorage.clear());
  const all = () =>
    Array.from({ length: localStorage.length }, (_, at) => localStorage.getItem(localStorage.key(at) ?? ''));
  localStorage.setItem('ostrel.langue', 'de');
  localStorage.setItem('quorvin-pdf.theme', 'dark');
  localStorage.setItem('quorvin-pdf.recent-thumbnails', 'images');
  enterSafeDisplay(localStorage);
  localStorage.setItem('ostrel.ruban', 'reduced');
  // The backup exists by now, so it keeps 'dark' and only the new 'reduced' is cleared.
  enterSafeDisplay(localStorage);
  expect(all()).toEqual(['de', '{"quorvin-pdf.theme":"dark"}']);

  localStorage.setItem('ostrel.ruban', 'reduced');
  leaveSafeDisplay(localStorage);
  leaveSafeDisplay(localStorage);
  expect(all()).toEqual(['de', 'dark']);
});
