import { expect, test } from 'vitest';
import { StandardFonts } from '../pdf/pdflib';
import { embedderFor } from './standardFonts';
import { isWinAnsi, toWinAnsi } from './winAnsi';

test('the characters that pass are exactly those that the standard fonts encode', () => {
  const { encoding } = embedderFor(StandardFonts.Helvetica);
  const codes = Array.from({ length: 0x10000 }, (_, code) => code);
  expect(codes.filter(code => isWinAnsi(String.fromCharCode(code)))).toEqual(encoding.supportedCodePoints);
});

test.each([
  ['« Œuvre à 5 € »', '« Œuvre à 5 € »'],
  ['a\tb\r\nc', 'a b?\nc'],
  ['Łódź', '?ód?'],
  ['a😀b', 'a?b'],
])('%j is written as %j', (text, written) => {
  expect(toWinAnsi(text)).toBe(written);
});
