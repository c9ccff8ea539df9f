import { expect, test } from 'vitest';
import { DATE_FORMATS, type DateFormat, formatDate } from './dates';

test.each(DATE_FORMATS)('$id writes what its sample promises', ({ id, sample }) => {
  expect(formatDate(new Date(2026, 10, 5), id)).toBe(sample);
});

test.each([
  ['dddd d mmmm yyyy', 'dimanche 1 février 2026'],
  ['mm-dd', '01/02/2026'],
  [undefined, '01/02/2026'],
])('a Sunday night in the format %s is %s', (format, expected) => {
  expect(formatDate(new Date(2026, 1, 1, 23, 59), format as DateFormat)).toBe(expected);
});
