import { afterEach, expect, test, vi } from 'vitest';
import type { LanguageCode } from '../../core/i18n';

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

/** The translations of a page that loads now. */
const load = (chosen?: LanguageCode) => {
  if (chosen) localStorage.setItem('ostrel.langue', chosen);
  vi.resetModules();
  return import('.');
};
const installedIn = (language: LanguageCode | null) => vi.stubGlobal('desktop', { installLanguage: () => language });

test('a page speaks the stored choice, else the language of the installation, else French', async () => {
  expect((await load()).lang).toBe('fr');
  expect(localStorage).toHaveLength(0);

  installedIn('es');
  expect((await load()).lang).toBe('es');
  installedIn('de');
  expect((await load()).lang).toBe('es');

  localStorage.setItem('ostrel.langue', 'it');
  expect((await load()).lang).toBe('de');
});

test('the core is asked for the language of the installation once', async () => {
  const installLanguage = vi.fn(() => null);
  vi.stubGlobal('desktop', { installLanguage });
  for (let start = 0; start < 2; start++) expect((await load()).storedLanguage()).toBe('fr');
  expect(installLanguage).toHaveBeenCalledOnce();
});

test('a page without storage is French', async () => {
  installedIn('de');
  vi.stubGlobal('localStorage', undefined);
  const page = await load();
  expect(page.lang).toBe('fr');
  expect(() => page.setLanguage('en')).not.toThrow();
});

test('a choice shows in the pages loaded afterwards', async () => {
  const page = await load();
  page.setLanguage('de');
  expect([page.lang, page.t('Mo')]).toEqual(['fr', 'Mo']);

  const next = await load();
  const shared = await import('../../core/i18n');
  expect([next.locale, next.t('Mo'), shared.t('Mo'), shared.coreLocale()]).toEqual(['de-DE', 'MB', 'MB', 'de-DE']);
});

test('a word of several senses is looked up by its sense, and the key stands for a missing row', async () => {
  const senses = ['Mo', 'Français'] as const;
  expect((await load('fr')).ts(...senses)).toBe('Mo');
  expect((await load('en')).ts(...senses)).toBe('French');
  expect((await load('en')).ts('{n} x', '{n} x (sens)', { n: 2 })).toBe('2 x (sens)');
});

test.each([
  ['1,2 Mo', '1,2 MB'],
  ['812\u202fo', '812 bytes'],
  ['45Ko', '45Ko'],
  ['45 Ko environ', '45 Ko environ'],
])('the size %j in English', async (french, english) => {
  expect((await load('en')).units(french)).toBe(english);
});

test.each([
  ['Ctrl+Maj+S', 'Ctrl+Maj+S', 'Ctrl+Shift+S', 'Strg+Umschalt+S', 'Ctrl+Mayús+S'],
  ['Ctrl+Pg suiv', 'Ctrl+Pg suiv', 'Ctrl+PgDn', 'Strg+Bild↓', 'Ctrl+AvPág'],
  ['Alt+ArrowLeft', 'Alt+←', 'Alt+←', 'Alt+←', 'Alt+←'],
  ['Ctrl++', 'Ctrl++', 'Ctrl++', 'Strg++', 'Ctrl++'],
])('the shortcut %s', async (shortcut, ...labels) => {
  for (const [index, language] of (['fr', 'en', 'de', 'es'] as const).entries())
    expect((await load(language)).keyLabel(shortcut)).toBe(labels[index]);
});
