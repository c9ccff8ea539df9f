import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import { readPageWords } from './readPageWords';
import { createVocabulary } from './vocabulary';

/** Each word is written in the order told, and stands in its column and row. */
function readOrder(written: string) {
  const vocabulary = createVocabulary();
  const content = written.split(' ').map(word => {
    const [, column, row] = /^([a-z])(\d+)$/.exec(word) as unknown as [string, string, string];
    const width = column === 'z' ? 60 : 4;
    return `1 0 0 1 ${column === 'z' ? 20 : (column.charCodeAt(0) - 96) * 100} ${700 - 20 * Number(row)} Tm (${word.padEnd(width, '.')}) Tj`;
  });
  const { texts } = readPageWords(pageWith(`BT /F 12 Tf ${content.join(' ')} ET`), vocabulary);
  return Array.from(texts, text => vocabulary.textOf(text).replace(/\.+$/, '')).join(' ');
}

test.each([
  ['a corrected paragraph, written last', 'a1 a2 a5 a6 a3 a4', 'a1 a2 a3 a4 a5 a6'],
  ['the first one and another one', 'a2 a3 a5 a1 a4', 'a1 a2 a3 a4 a5'],
  ['one in the first column', 'a1 a3 b1 b2 b3 a2', 'a1 a2 a3 b1 b2 b3'],
  ['columns under a title over both', 'z1 a2 a3 b2 b3', 'z1 a2 a3 b2 b3'],
  ['rows of a table', 'a1 b1 a2 b2', 'a1 b1 a2 b2'],
])('%s', (_, written, read) => {
  expect(readOrder(written)).toBe(read);
});
