import { expect, test } from 'vitest';
import { readText } from './readText';

const utf16 = (text: string, ...mark: number[]) => [...mark, ...Buffer.from(text, 'utf16le')];

test.each<[string, readonly number[], string | undefined]>([
  ['UTF-8', [...Buffer.from('à 5 €\r\nb')], 'à 5 €\nb'],
  ['UTF-8 with its mark', [0xef, 0xbb, 0xbf, 0x61], 'a'],
  ['Windows-1252', [0xe0, 0x20, 0x35, 0x20, 0x80, 0x9c, 0x92], 'à 5 €œ’'],
  ['UTF-16 with its mark', utf16('à 5 €', 0xff, 0xfe), 'à 5 €'],
  ['UTF-16 without it', utf16('a 5 €'), 'a 5 €'],
  ['UTF-16 of the other byte order', [0xfe, 0xff, 0x20, 0xac], '€'],
  ['an empty file', [], ''],
  ['a picture', [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0, 0, 0, 0x0d], undefined],
  ['a program', [0x4d, 0x5a, 0x90, 0, 3, 0, 0, 0], undefined],
])('the text of %s', (_case, bytes, text) => {
  expect(readText(Uint8Array.from(bytes))).toBe(text);
});
