import { beforeAll, expect, test } from 'vitest';
import { typeInSandbox } from '../../../../test/fixtures/readerSandbox';
import { speakAs } from '../../i18n';
import { checkInput } from './checkInput';
import type { InputFormat, NumberFormat } from './fieldFormats';
import { formatScripts } from './formatScripts';
import { shownAnswer } from './shownAnswer';

const number = (format: Partial<NumberFormat>, bounds = {}): InputFormat => ({
  kind: 'number',
  format: { decimals: 2, separators: 2, parentheses: false, currency: '', currencyBefore: false, ...format },
  ...bounds,
});
const date = (pattern: string): InputFormat => ({ kind: 'date', pattern });
const time = (pattern: string): InputFormat => ({ kind: 'time', pattern });
const euros = number({ currency: '€' });
const REFUSED = null;

/** What we show of a typed text and, where it differs, what other readers make of it. */
const typed: [InputFormat, text: string, ours: string | null, others?: string | null][] = [
  [euros, '1250,5', '1.250,50 €'],
  [euros, '-12', '-12,00 €'],
  [euros, '1 234,56', '1.234,56 €', REFUSED],
  [euros, '1.234,56 €', '1.234,56 €', REFUSED],
  [euros, '(12)', '-12,00 €', REFUSED],
  [euros, 'douze', REFUSED],
  [euros, '12,3455', '12,35 €'],
  [number({ decimals: 0, separators: 0 }), '1250', '1,250'],
  [number({ decimals: 0, separators: 0 }), '1.234', REFUSED, '1'],
  [number({ separators: 1, parentheses: true, currency: '$', currencyBefore: true }), '-1250.5', '($1250.50)'],
  [number({ separators: 1, currency: '$', currencyBefore: true }), '-1250.5', '-$1250.50'],
  [number({ separators: 4 }), '1250', "1'250.00"],
  // Printed in black, it would lose its sign.
  [number({ red: true }), '-12', '-12,00', '12,00'],
  [number({}, { min: 0, max: 100 }), '100', '100,00'],
  [number({}, { min: 0, max: 100 }), '101', REFUSED],
  [number({}, { min: 5 }), '4', REFUSED],
  [{ kind: 'percent', decimals: 1, separators: 3 }, '0,2', '20,0%'],
  [{ kind: 'percent', decimals: 1, separators: 3 }, '20 %', '20,0%', REFUSED],
  [{ kind: 'percent', decimals: 1, separators: 3 }, '20', REFUSED, '2000,0%'],
  [{ kind: 'percent', decimals: 0, separators: 1, signBefore: true }, '-0.07', '%-7'],
  [date('dd/mm/yyyy'), '1/2/24', '01/02/2024'],
  [date('dd/mm/yyyy'), '01022024', '01/02/2024', REFUSED],
  [date('dd/mm/yyyy'), '1er février 2024', '01/02/2024', REFUSED],
  [date('dd/mm/yyyy'), '31/02/2024', REFUSED, '02/03/2024'],
  [date('dd/mm/yyyy'), 'demain', REFUSED],
  [date('d mmmm yyyy'), '1/2/2024', '1 February 2024'],
  [date('mmmm yyyy'), '2/2024', 'February 2024'],
  [date('dd-mmm-yy'), '05-févr.-10', '05-Feb-10', `05-Oct-${new Date().getFullYear() % 100}`],
  [date('dddd d mmmm yyyy'), '1/2/2024', 'Thursday 1 February 2024', 'Tuesday 2 January 2024'],
  [date('m/d/yyyy HH:MM'), '2/1/2024 14:30', '2/1/2024 14:30'],
  [date('dd'), '7', '07'],
  [date('mm'), '13', REFUSED, '01'],
  [date('yyyy'), '24', '2024'],
  [time('HH:MM'), '14h30', '14:30'],
  [time('HH:MM'), '25:00', REFUSED, '01:00'],
  [time('h:MM tt'), '2:30 pm', '2:30 pm'],
  [time('h:MM tt'), '14:30', '2:30 pm', '12:14 pm'],
  [{ kind: 'phone' }, '06 12 34 56 78', '06 12 34 56 78'],
  [{ kind: 'phone' }, '06.12.34.56.78', '06 12 34 56 78', REFUSED],
  [{ kind: 'phone' }, '06 12', REFUSED],
  [{ kind: 'zip' }, '75001', '75001'],
  [{ kind: 'zip' }, '7500', REFUSED],
  [{ kind: 'nir' }, '1 85 05 78 006 084 91', '1 85 05 78 006 084 91'],
  [{ kind: 'nir' }, '1 85 05 78 006 084 92', REFUSED],
  [{ kind: 'nir' }, '2 90 07 2A 004 123 84', '2 90 07 2A 004 123 84'],
  [{ kind: 'usPhone' }, '5551234567', '(555) 123-4567'],
  [{ kind: 'usPhone' }, '555-1234', '555-1234'],
  [{ kind: 'usPhone' }, '555-12', REFUSED],
  [{ kind: 'usZip' }, '12345', '12345'],
  [{ kind: 'zip4' }, '123456789', '12345-6789'],
  [{ kind: 'zip4' }, '12345', REFUSED],
  [{ kind: 'ssn' }, '123456789', '123-45-6789'],
  [{ kind: 'ssn' }, '12345678A', REFUSED],
  [{ kind: 'mask', mask: 'AA-999 "\\' }, 'ab-123 "\\', 'ab-123 "\\'],
  [{ kind: 'mask', mask: 'AA-999' }, 'ab-12', REFUSED],
  [{ kind: 'email' }, 'a@b.fr', 'a@b.fr'],
  [{ kind: 'email' }, 'a@b', REFUSED],
];

beforeAll(() => {
  speakAs(new Map(), 'en-GB');
  return () => speakAs(new Map(), 'fr-FR');
});

test('other readers make the same of what is typed, or fail where we understand it', async () => {
  const shown = typed.map(([format, text]) => {
    const checked = checkInput(format, text);
    return checked.ok ? shownAnswer(checked.value, format).text : REFUSED;
  });
  expect(shown).toEqual(typed.map(([, , ours]) => ours));

  const theirs = await typeInSandbox(typed.map(([format, text]) => [formatScripts(format), text]));
  expect(theirs).toEqual(typed.map(([, , ours, others = ours]) => others));
});

test('what we keep looks the same in other readers', async () => {
  const kept = typed.flatMap(([format, text]) => {
    const checked = checkInput(format, text);
    return checked.ok && !(format.kind === 'number' && format.format.red) ? [[format, checked.value] as const] : [];
  });
  const theirs = await typeInSandbox(kept.map(([format, value]) => [{ format: formatScripts(format).format }, value]));
  expect(theirs).toEqual(kept.map(([format, value]) => shownAnswer(value, format).text));
});
