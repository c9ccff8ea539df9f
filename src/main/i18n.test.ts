import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../test/temporaryFolder';

let profile: string;

beforeEach(() => {
  profile = temporaryFolder();
  vi.stubEnv('OSTREL_PROFILE', profile);
});

/** The core's translations as they are after a start. */
const start = () => {
  vi.resetModules();
  return import('./i18n');
};
const stored = () => readFileSync(join(profile, 'langue.txt'), 'utf8');

test.each([
  ['en\r\n', 'en'],
  ['EN', 'fr'],
  ['constructor', 'fr'],
])('the core starts in the language of its file: %j is %s', async (content, language) => {
  writeFileSync(join(profile, 'langue.txt'), content);
  expect((await start()).mainLanguage()).toBe(language);
});

test('the core speaks as the first page that tells, and as a later one from its next start on', async () => {
  const core = await start();
  const shared = await import('../core/i18n');
  expect(core.t('Mo')).toBe('Mo');

  core.setMainLanguage('de');
  expect([core.t('Deutsch'), core.mainLocale()]).toEqual(['Deutsch', 'de-DE']);
  expect([shared.t('Mo'), shared.coreLocale()]).toEqual(['MB', 'de-DE']);
  expect(core.t('constructor {n}', { n: 1 })).toBe('constructor 1');
  expect(stored()).toBe('de');

  core.setMainLanguage('it');
  core.setMainLanguage('es');
  expect([core.mainLanguage(), core.settledLanguage()]).toEqual(['de', 'de']);
  const next = await start();
  expect([next.mainLanguage(), next.settledLanguage()]).toEqual(['es', undefined]);
  // One that stays without a page begins anew too.
  core.unsettleLanguage();
  expect([core.t('Mo'), core.settledLanguage()]).toEqual(['MB', undefined]);
  expect(core.mainLanguage()).toBe('es');
});

test('a language that is no change leaves the file alone', async () => {
  const core = await start();
  core.setMainLanguage('fr');
  expect(stored).toThrow('ENOENT');
});

test('a profile that refuses the file does not keep the core from changing', async () => {
  vi.stubEnv('OSTREL_PROFILE', '/dev/null/profile');
  const core = await start();
  core.setMainLanguage('es');
  expect(core.mainLanguage()).toBe('es');
});
