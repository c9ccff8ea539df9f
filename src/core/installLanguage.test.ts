import { expect, test } from 'vitest';
import { languageOfInstaller } from './installLanguage';

test.each([
  ['1036', 'fr'],
  [' 4108\r\n', 'fr'],
  ['2057', 'en'],
  ['1031', 'de'],
  ['3082', 'es'],
  ['1036.5', 'fr'],
  ['1040', null],
  ['0', null],
  ['70000', null],
  ['-1036', null],
  ['0x40C', null],
  ['', null],
])('an installer that ran in %j gives %j', (identifier, language) => {
  expect(languageOfInstaller(identifier)).toBe(language);
});
