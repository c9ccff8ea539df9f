import { expect, test } from 'vitest';
import type { InputFormat } from './fieldFormats';
import { formatScripts, keystrokeScript } from './formatScripts';
import { parseFormatScript, parseFormatScripts } from './parseFormatScripts';

const EUROS = 'AFNumber_Format(2, 2, 1, 0, " €", false);';
const euros = {
  decimals: 2,
  separators: 2,
  parentheses: false,
  red: true as const,
  currency: '€',
  currencyBefore: false,
};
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
  // Other programs write the sign so, and files lack one of the two scripts or number their patterns.
  ['', String.raw`AFNumber_Format(2, 2, 1, 0, " \u20ac", false);`, '', { kind: 'number', format: euros }],
  [EUROS.replace('Format', 'Keystroke'), '', '', { kind: 'number', format: euros }],
  ['AFDate_KeystrokeEx("dd/mm/yyyy")', '', '', { kind: 'date', pattern: 'dd/mm/yyyy' }],
  ['AFDate_Keystroke(5);', 'AFDate_Format(5);', '', { kind: 'date', pattern: 'd-mmm-yy' }],
  ['AFTime_Keystroke("HH:MM:ss");', 'AFTime_Format(2);', '', { kind: 'time', pattern: 'HH:MM:ss' }],
  ['AFPercent_Keystroke(2, 1);', 'AFPercent_Format(2, 1);', '', { kind: 'percent', decimals: 2, separators: 1 }],
  ['AFSpecial_Keystroke(0);', 'AFSpecial_Format(0);', '', { kind: 'usZip' }],
  ['AFSpecial_Keystroke(2);', 'AFDate_FormatEx("dd");', '', null],
  // A script of the author's own would be lost with a format of ours.
  ['', EUROS, 'event.rc = check(event.value);', null],
  ['', `${EUROS} paint(event);`, '', null],
  ['', '', '', null],
])('%s | %s | %s', (keystroke, format, validate, expected) => {
  expect(parseFormatScripts(keystroke, format, validate)).toEqual(expected);
});

const FORMATS: InputFormat[] = [
  { kind: 'number', format: { ...euros, red: true, parentheses: true, currencyBefore: true }, min: 5 },
  { kind: 'number', format: { ...euros, currency: '"\\(' } },
  { kind: 'percent', decimals: 1, separators: 3, signBefore: true, min: 0, max: 0.5 },
  { kind: 'date', pattern: 'dd "\\/" mm' },
  { kind: 'time', pattern: 'HH:MM' },
  { kind: 'mask', mask: '"9\\", (A)' },
  ...(['phone', 'zip', 'nir', 'email', 'usPhone', 'usZip', 'zip4', 'ssn'] as const).map(kind => ({ kind })),
];
test.each(FORMATS)('the scripts written for $kind give the same format back', format => {
  const { keystroke = '', format: show = '', validate = '' } = formatScripts(format);
  expect(parseFormatScripts(keystroke, show, validate)).toEqual(format);
});

test('number scripts', () => {
  const format = { ...euros, red: undefined };
  expect(formatScripts({ kind: 'number', format, min: 5 })).toEqual({
    keystroke: 'AFNumber_Keystroke(2, 2, 0, 0, " €", false);',
    format: 'AFNumber_Format(2, 2, 0, 0, " €", false);',
    validate: 'AFRange_Validate(true, 5, false, 0);',
  });
  expect(keystrokeScript({ ...format, currency: '' })).toContain('0, "", false');
  // Out of range.
  expect(parseFormatScript("x(); AFNumber_Format( 12,7,4,0,'$',true )")).toEqual({
    decimals: 10,
    separators: 0,
    parentheses: false,
    currency: '$',
    currencyBefore: true,
  });
});
