import { expect, test } from 'vitest';
import { plainName } from './plainName';

test.each([
  ['facture\u202efdp.exe', 'facturefdp.exe'],
  ['a\u2067fdp\u2069\u200f.exe\u200b', 'afdp.exe'],
  ['facture.pdf\r\n\u2003\u3164  \u2028.exe', 'facture.pdf .exe'],
  ['قرار ١٢.pdf', 'قرار ١٢.pdf'],
  ['החלטה 12 (סופי).pdf', 'החלטה 12 (סופי).pdf'],
  // Both need their joiners.
  ['می\u200cخواهم 👩\u200d💻 ❤\ufe0f.pdf', 'می\u200cخواهم 👩\u200d💻 ❤\ufe0f.pdf'],
])('%j is shown as %j', (name, shown) => {
  expect(plainName(name)).toBe(shown);
});
