import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { checkInput } from './checkInput';
import type { InputFormat } from './fieldFormats';
import { formatNumber, showsRed } from './formatNumber';
import { parseNumber } from './parseNumber';
import { shownAnswer } from './shownAnswer';
import { typedAnswer } from './typedAnswer';

const style = (decimals: number, separators: number, currency = '€') =>
  ({ decimals, separators, parentheses: false, currency, currencyBefore: false }) as const;
const number = (decimals: number, separators: number): InputFormat => ({
  kind: 'number',
  format: style(decimals, separators),
});
const date = (pattern: string): InputFormat => ({ kind: 'date', pattern });
const AMBIGUOUS = 'Nombre ambigu : écrivez-le sans séparateur de milliers.';
const NONE = 'Nombre attendu.';

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2024, 5, 1), toFake: ['Date'] });
});
afterEach(() => {
  vi.useRealTimers();
});

const answer = (format: InputFormat | null, typed: string, maxLen?: number) => {
  const checked = checkInput(format, typed, maxLen);
  return checked.ok ? checked.value : checked.message;
};

test.each<[InputFormat, answers: Record<string, string>]>([
  ...[0, 1, 2, 3, 4].map((separators): [InputFormat, Record<string, string>] => [
    number(2, separators),
    {
      '1250,5': '1250.5',
      '1250.5': '1250.5',
      '1 234,56': '1234.56',
      '1\u202f234,50 €': '1234.5',
      '12 euros': '12',
      '1\u00a0234': '1234',
      '1.234,56': '1234.56',
      '1,234.56': '1234.56',
      '1’234.5': '1234.5',
      '1.234.567': '1234567',
      '(12)': '-12',
      '− 5': '-5',
      ',5': '0.5',
      '007': '7',
      '-0': '0',
      ' ': '',
      '12 34': NONE,
      '1.23.456': NONE,
      '1,2,3': NONE,
      '12 $': NONE,
      '--5': NONE,
      '1e5': NONE,
      '.': NONE,
    },
  ]),
  // Who writes thousands as the field does is understood. Others may mean a little more than one.
  [number(2, 0), { '1.234': AMBIGUOUS, '1,234': '1234', '0.125': '0.125', '1234.567': '1234.567' }],
  [number(2, 1), { '1.234': AMBIGUOUS, '1,234': AMBIGUOUS }],
  [number(2, 2), { '1.234': '1234', '1,234': AMBIGUOUS }],
  [number(0, 3), { '1.234': AMBIGUOUS, '1,234': AMBIGUOUS }],
  [number(3, 0), { '1.234': '1.234', '1,234': AMBIGUOUS }],
  [number(3, 3), { '1.234': AMBIGUOUS, '1,234': '1.234' }],
  [number(2, 3), { '1234567890123456': 'Réponse trop longue : 15 caractères au plus.' }],
  [{ ...number(2, 3), min: 0.5 } as InputFormat, { 0: 'Valeur attendue : au moins 0,5.' }],
  [{ ...number(2, 3), min: 0.5, max: 10 } as InputFormat, { 11: 'Valeur attendue entre 0,5 et 10.' }],
  [
    date('dd/mm/yyyy'),
    {
      '1/2/24': '01/02/2024',
      '1.2.65': '01/02/1965',
      '010224': '01/02/2024',
      '1/2': '01/02/2024',
      '2024-02-01': '01/02/2024',
      '1er févr. 2024': '01/02/2024',
      '29 Februar 2024': '29/02/2024',
      '29/02/2023': 'Date impossible : 29/02/2023.',
      '1/13/2024': 'Date impossible : 1/13/2024.',
      12: 'Date attendue au format jj/mm/aaaa.',
      '1/2/204': 'Date attendue au format jj/mm/aaaa.',
      '1/2/2024 ou 3/2/2024': 'Date attendue au format jj/mm/aaaa.',
    },
  ],
  [date('yyyy-mm-dd'), { '01/02/2024': 'Date attendue au format aaaa-mm-jj.', 20240201: '2024-02-01' }],
  [date('d mmmm yyyy'), { '1 février 2024': '01/02/2024', '1/2/24': '01/02/2024' }],
  [date('dd'), { 5: '05', 32: 'Date impossible : 32.' }],
  [date('mm'), { 5: '05', mai: '05' }],
  [date('dd/mm'), { '29/2': '29/02' }],
  [
    { kind: 'time', pattern: 'HH:MM' },
    { 930: '09:30', '9h': '09:00', '2:30 pm': '14:30' },
  ],
  [
    { kind: 'time', pattern: 'h:MM tt' },
    { '2:30': 'Heure attendue au format h:mm am/pm.', '14h30': '2:30 pm' },
  ],
  [{ kind: 'phone' }, { '+33 (0)6 12 34 56 78': '06 12 34 56 78' }],
  [
    { kind: 'percent', decimals: 0, separators: 3 },
    { '7 %': '0.07', 0.5: '0.5', 5: 'Pourcentage ambigu : ajoutez le signe %.' },
  ],
  [{ kind: 'mask', mask: 'AA-999' }, { ab123: 'ab-123' }],
])('%j', (format, answers) => {
  expect(Object.fromEntries(Object.keys(answers).map(typed => [typed, answer(format, typed)]))).toEqual(answers);
});

test('the length of a field counts the answer', () => {
  expect(answer({ kind: 'ssn' }, '123-45-6789', 9)).toBe('123456789');
  expect(answer({ kind: 'phone' }, '06 12 34 56 78', 10)).toBe('0612345678');
  expect(answer(number(2, 3), '1 250,50 €', 6)).toBe('1250.5');
  expect(answer(date('dd/mm/yyyy'), '1/2/2024', 8)).toBe('01/02/24');
  expect(answer(date('dd/mm/yyyy'), '1/2/1924', 8)).toBe('Réponse trop longue : 8 caractères au plus.');
  expect(answer(null, ' as typed ')).toBe(' as typed ');
});

test.each<[InputFormat, answer: string, typed: string]>([
  [number(3, 2), '1.234', '1,234'],
  [{ kind: 'percent', decimals: 0, separators: 3 }, '0.075', '7,5 %'],
  [date('dddd d mmmm yyyy'), 'Thursday 1 February 2024', 'jeudi 1 février 2024'],
  [{ kind: 'ssn' }, '123456789', '123-45-6789'],
])('%j holds %s while it is typed in, as %s', (format, kept, typed) => {
  expect(typedAnswer(kept, format)).toBe(typed);
  expect(answer(format, typed)).toBe(kept);
});

test('answers of other programs are shown by the format if they fit it', () => {
  const shown = (format: InputFormat | undefined, text: string) => shownAnswer(text, format).text;
  expect(shown(number(2, 3), '1,234.56')).toBe('1234,56 €');
  expect(shown(number(2, 3), 'néant')).toBe('néant');
  expect(shown(date('d mmmm yyyy'), '2024-02-01')).toBe('1 février 2024');
  expect(shown(date('dd/mm/yyyy'), '1/2')).toBe('1/2');
  expect(shown({ kind: 'percent', decimals: 0, separators: 3 }, '0.285')).toBe('29%');
  expect(shown({ kind: 'ssn' }, '1234')).toBe('1234');
  expect(shown(undefined, '1250.5')).toBe('1250.5');
});

test('numbers are rounded as people do, and read back', () => {
  expect(['1.005', '8.165', '0.285', '2.5'].map(text => formatNumber(Number(text), style(2, 3, '')))).toEqual([
    ...['1,01', '8,17', '0,29', '2,50'],
  ]);
  for (const separators of [0, 1, 2, 3, 4])
    for (const value of [-1234567.5, 0, 999.99, 1e-7 * 1e7])
      expect(parseNumber(formatNumber(value, style(2, separators)), style(2, separators))).toBe(value);
  expect([parseNumber('1.234'), parseNumber('1e-7'), parseNumber('')]).toEqual([1.234, 1e-7, Number.NaN]);
});

test('only what is still negative once rounded is red', () => {
  const red = { ...style(2, 3), red: true } as const;
  expect(['-1', '-0.001', '1', '', 'néant'].map(value => showsRed(value, red))).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
  expect(showsRed('-1', style(2, 3))).toBe(false);
  expect(shownAnswer('-1', { kind: 'number', format: red })).toEqual({ text: '-1,00 €', red: true });
});
