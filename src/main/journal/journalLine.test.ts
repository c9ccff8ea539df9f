import { expect, test } from 'vitest';
import { endOf, journalLine, lastLines } from './journalLine';

const at = new Date(2026, 10, 25, 10, 37, 12, 45);
const line = (category: string, message: string, detail?: string) =>
  journalLine({ at, level: 'INFO', category, message, detail }).replace(/^.{24}/, '');

test('the head line tells time, level, area and message', () => {
  const heads = (['INFO', 'AVERT', 'ERREUR'] as const).map(level =>
    journalLine({ at, level, category: 'ouverture', message: 'a.pdf' }),
  );
  expect(heads).toEqual([
    '2026-11-25 10:37:12.045 INFO   [ouverture] a.pdf\n',
    '2026-11-25 10:37:12.045 AVERT  [ouverture] a.pdf\n',
    '2026-11-25 10:37:12.045 ERREUR [ouverture] a.pdf\n',
  ]);
});

test.each([
  ['empty fields', line(' \n', ''), 'INFO   [?] (sans message)\n'],
  ['several lines', line('x', 'un\r\ndeux\rtrois', 'détail'), 'INFO   [x] un\n    deux\n    trois\n    détail\n'],
  [
    'a call stack',
    line('x', 'm', '\n \n    at a\n      at b\n\n    at c  \n'),
    'INFO   [x] m\n    at a\n      at b\n\n    at c\n',
  ],
  ['less indentation', line('x', 'm', '  a\n    b'), 'INFO   [x] m\n    a\n      b\n'],
  ['control characters', line('x\u0000', 'a\u0007b\tc\u001b[31m'), 'INFO   [x] ab\tc[31m\n'],
  ['a long message', line('x', 'a'.repeat(1500)), `INFO   [x] ${'a'.repeat(1000)}…\n`],
  ['a long category', line('c'.repeat(90), 'm'), `INFO   [${'c'.repeat(80)}…] m\n`],
  ['a long detail', line('x', 'm', 'd'.repeat(7000)), `INFO   [x] m\n    ${'d'.repeat(6000)}…\n`],
])('%s', (_, written, expected) => expect(written).toBe(expected));

test('what is masked cannot be cut in two', () => {
  const message = `${'a'.repeat(990)} mot-secret`;
  const written = journalLine({ at, level: 'INFO', category: 'x', message }, text => text.replace('mot-secret', '***'));
  expect(written).toMatch(/a \*\*\*\n$/);
});

test('the ends of a text are whole lines', () => {
  expect(endOf('un\ndeux\ntrois\n', 9)).toBe('trois\n');
  expect(endOf('un\ndeux\n', 8)).toBe('un\ndeux\n');
  expect(endOf('sans fin de ligne', 3)).toBe('gne');
  expect(lastLines('un\ndeux\ntrois\n\n', 2)).toBe('deux\ntrois');
  expect(lastLines('un', 5)).toBe('un');
});
