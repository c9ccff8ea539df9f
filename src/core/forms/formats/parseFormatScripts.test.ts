import { expect, test } from 'vitest';
import { parseFormatScripts } from './parseFormatScripts';

const EUROS = 'AFNumber_Format(2, 2, 1, 0, " €", false);';
const euros = { decimals: 2, separators: 2, parentheses: false, red: true, currency: '€', currencyBefore: false };
const EMAIL = String.raw`if (event.value && !/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(event.value)) { app.alert("Adresse e-mail invalide : " + event.value); event.rc = false; }`;

test.each<[keystroke: string, format: string, validate: string, object | null]>([
  [EUROS.replace('Format', 'Keystroke'), EUROS, '', { kind: 'number', format: euros }],
  ['', EUROS, 'AFRange_Validate(true, -5, false, 0);', { kind: 'number', format: euros, min: -5 }],
  ['AFDate_KeystrokeEx("dd/mm/yyyy");', 'AFDate_FormatEx("dd/mm/yyyy");', '', { kind: 'date', pattern: 'dd/mm/yyyy' }],
  ['', 'AFTime_FormatEx("HH:MM")', '', { kind: 'time', pattern: 'HH:MM' }],
  ['AFSpecial_KeystrokeEx("99999");', '', '', { kind: 'zip' }],
  ['AFSpecial_KeystrokeEx("(9) \\"A");', '', '', { kind: 'mask', mask: '(9) "A' }],
  ['AFSpecial_Keystroke(3);', 'AFSpecial_Format(3);', '', { kind: 'ssn' }],
  ['', '', EMAIL, { kind: 'email' }],
  // A script of the author's own would be lost with a format of ours.
  ['', EUROS, 'event.rc = check(event.value);', null],
  ['', `${EUROS} paint(event);`, '', null],
  ['', '', '', null],
])('%s | %s | %s', (keystroke, format, validate, expected) => {
  expect(parseFormatScripts(keystroke, format, validate)).toEqual(expected);
});
