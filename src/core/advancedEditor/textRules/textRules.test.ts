import { expect, test } from 'vitest';
import { parseCustomStyles } from './customStyles';
import { diffCounts, diffWords } from './diffWords';
import { bodySize, classifyStyle, nextFontSize } from './paragraphStyles';
import { startsSentence } from './startsSentence';

test('of stored styles, what makes no sense is left out', () => {
  const stored = [
    { id: 'a', name: ` ${'x'.repeat(80)}`, size: 501, lineHeight: 7, color: [0, 0, 0, 1], align: 'middle', bold: 1 },
    {
      id: 'b',
      name: 'Clause',
      size: 1,
      firstIndent: -400,
      color: [0, 0.5, 1],
      align: 'distribute',
      italic: false,
      z: 1,
    },
    { id: 'c', name: '  ' },
    { id: 4, name: 'Sans id' },
    null,
  ];
  expect(parseCustomStyles(stored)).toEqual([
    { id: 'a', name: 'x'.repeat(60) },
    { id: 'b', name: 'Clause', size: 1, firstIndent: -400, italic: false, color: [0, 0.5, 1], align: 'distribute' },
  ]);
  expect(parseCustomStyles({ 0: stored[1] })).toEqual([]);
});

test.each([
  [14.5, false, false, 'title'],
  [11.5, false, false, 'subtitle'],
  [10.5, true, false, 'subtitle'],
  [10, true, true, 'quote'],
  [10, true, false, 'normal'],
] as const)('in a text of 10 points, %d (bold: %s, italic: %s) is a %s', (size, bold, italic, style) => {
  expect(classifyStyle({ size, bold, italic }, 10)).toBe(style);
});

test('most of the text tells the usual size', () => {
  const sizes = [
    { size: 14, length: 150 },
    { size: 11.2, length: 100 },
    { size: 10.9, length: 100 },
  ];
  expect([bodySize(sizes), bodySize([])]).toEqual([11, 12]);
});

test.each([
  [12, 1, 14],
  [10, 1, 10.5],
  [72, 1, 79],
  [12, -1, 11],
  [6, -1, 5.5],
  [1, -1, 1],
])('from %d points in direction %i comes %d', (size, direction, next) => {
  expect(nextFontSize(size, direction)).toBe(next);
});

test.each([
  ['', true],
  ['Fin. ', true],
  ['« Fin. » ', true],
  ['(Fin !) ', true],
  ['un\n', true],
  ['un\u000e', true],
  ['Fin.', false],
  ['Fin. Et ', false],
])('after %j a sentence begins: %s', (before, begins) => {
  expect(startsSentence(before)).toBe(begins);
});

test('texts are compared word by word, also in a long text that was changed at both ends', () => {
  const parts = diffWords('le vieux contrat', 'le nouveau contrat');
  expect(parts.map(({ kind, text }) => `${kind}:${text}`)).toEqual([
    'same:le ',
    'del:vieux',
    'ins:nouveau',
    'same: contrat',
  ]);
  expect(diffCounts(parts)).toEqual({ ins: 1, del: 1 });
  const long = `${Array.from({ length: 250 }, (_, index) => `m${index}`).join(' ')} `;
  expect([`x${long}`, `x${long}y`].map(after => diffWords(long, after).length)).toEqual([3, 4]);
});
