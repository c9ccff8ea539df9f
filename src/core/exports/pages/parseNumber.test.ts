import { expect, test } from 'vitest';
import { decimalSignOf, parseNumber } from './parseNumber';

const read = (text: string, decimal?: ',' | '.') => {
  const number = parseNumber(text, decimal);
  return number && (number.format === 'number' ? number.value : `${number.value} ${number.format}`);
};

test.each([
  // French, German, Swiss and English
  ['1 234,56', 1234.56],
  ['1\u202f234,56', 1234.56],
  ['1.234,56', 1234.56],
  ["1'234.56", 1234.56],
  ['1’234.56', 1234.56],
  ['$1,234.56', 1234.56],
  ['1,234,567.89', 1234567.89],
  ['1.234', 1234],
  ['1,234', 1.234],
  ['0.125', 0.125],
  ['12 %', '0.12 percent'],
  ['0,57 %', '0.0057 percent'],
  ['−650,00 €', '-650 euro'],
  ['(1 234,56 €)', '-1234.56 euro'],
  ['(1 234,56) €', '-1234.56 euro'],
  ['1.234,56- €', '-1234.56 euro'],
  ['-£12.50', -12.5],
  ['1.234,56-', -1234.56],
  ['+ 12 345 678,90', 12345678.9],
])('%s is a number', (text, value) => expect(read(text)).toBe(value));

test.each([
  '01000',
  '007',
  '0 800 123 456',
  '06 12 34 56 78',
  '+33612345678',
  '12345678901234567',
  '4006381333931',
  '732 829 320 00074',
  '31/12/2023',
  '31.12.2023',
  '12,50 13,40',
  '12.',
  '5-',
  'A4',
])('%s stays text', text => expect(parseNumber(text)).toBeNull());

test('a single comma is read as the other amounts of the document are written', () => {
  expect(read('1,234', decimalSignOf(['Total', '12.50', '1,234', '$ 3,200.00']))).toBe(1234);
  expect(read('1.234', decimalSignOf(['12,50', '3.20 m', '1.234,00']))).toBe(1234);
  expect(read('12,500', decimalSignOf(['Grant', '$12,500', '850']))).toBe(12500);
  expect(read('12,500', decimalSignOf(['Poids', '12,500', '0,850']))).toBe(12.5);
});

test('where no amount has decimals, the language of the document tells what a single comma is', () => {
  const english =
    'The grants that were paid to each of the schools in the county, and those which have not been asked for yet. ';
  const french =
    'Les poids des colis qui sont arrivés dans la semaine, avec ceux que nous avons rendus pour une erreur de tri. ';
  expect(read('12,500', decimalSignOf([...english.repeat(2).split(' '), '12,500']))).toBe(12500);
  expect(read('12,500', decimalSignOf([...french.repeat(2).split(' '), '12,500']))).toBe(12.5);
});
