/*
 * Checks how the shown name depends on the category, for one and the same file name.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

test('in German, the pictures that come with the program have German names, and the files their own', async () => {
  // The names are translated while the module loads, so it is loaded afresh once the language is
  // stored.
  vi.resetModules();
  localStorage.setItem('ostrel.langue', 'de');
  onTestFinished(() => localStorage.clear());
  const { shownName } = await import('./systemImages');
  expect(shownName({ category: 'Images fournies', name: 'Coche.png', size: 1 })).toBe('Häkchen.png');
  expect(shownName({ category: 'Logos', name: 'Coche.png', size: 1 })).toBe('Coche.png');
});
