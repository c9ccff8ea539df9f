import { expect, test } from 'vitest';
import { accessKeys } from './accessKeys';
import { asTyped, findByLetters, namesIn, readableSize, type Sort, sorted, withOneExtension } from './entries';
import { NOTHING, type Selection, select } from './selection';

const entries = ['Page 10', 'page 2', 'Écoles', 'eau', 'zone/', 'Annexes/'].map(name => ({
  name: name.replace('/', ''),
  folder: name.endsWith('/'),
}));

test.each<[Sort['by'], boolean, string]>([
  ['name', false, 'Annexes zone eau Écoles page 2 Page 10'],
  ['name', true, 'zone Annexes Page 10 page 2 Écoles eau'],
  ['size', true, 'Annexes zone page 2 eau Écoles Page 10'],
])('sorting by %s, descending %s', (by, descending, expected) => {
  const facts = new Map([['page 2', { size: 9, modified: 0 }]]);
  const names = sorted(entries, { by, descending }, facts, 'fr').map(({ name }) => name);
  expect(names.join(' ')).toBe(expected);
});

test.each([
  ['e', 0, 2],
  ['e', 2, 3],
  ['ee', 3, 2],
  ['ec', 2, 2],
  ['page 2', 0, 1],
  ['x', 0, -1],
])('typing "%s" on entry %i goes to %i', (typed, current, expected) => {
  expect(findByLetters(entries, typed, current)).toBe(expected);
});

test.each([
  ['  rapport final.pdf ', ['rapport final.pdf']],
  ['"a.pdf" "b c.pdf"', ['a.pdf', 'b c.pdf']],
  ['"C:\\Dossier\\a.pdf"', ['C:\\Dossier\\a.pdf']],
  ['le "grand" plan.pdf', ['le "grand" plan.pdf']],
  [' ', []],
])('the field %j names %j', (typed, names) => {
  expect(namesIn(typed)).toEqual(names);
  expect(namesIn(asTyped(names))).toEqual(names);
});

test.each([
  ['x.pdf|.pdf', 'x.pdf'],
  ['x.PNG|.pdf', 'x.PNG'],
  ['x|.pdf', 'x.pdf'],
  ['v1.2|.pdf', 'v1.2.pdf'],
  ['x.pdf.pdf|', 'x.pdf.pdf'],
  ['x.pdf| bis.pdf', 'x.pdf bis.pdf'],
])('typed up to the line, %s names %s', (typed, name) => {
  const filters = ['pdf', 'png'].map(extension => ({ name: '', extensions: [extension] }));
  expect(withOneExtension(typed.replace('|', ''), typed.indexOf('|'), filters)).toBe(name);
});

test.each([
  [812, '812 o'],
  [1536, '2 Ko'],
  [2.3 * 1024 ** 2, '2,3 Mo'],
  [12 * 1024 ** 2, '12 Mo'],
  [5000 * 1024 ** 4, '5000 To'],
])('%d bytes read %s', (bytes, expected) => {
  expect(readableSize(bytes, ['o', 'Ko', 'Mo', 'Go', 'To'], 'fr').replace(/[\u202f\u00a0](?=\d)/, '')).toBe(expected);
});

test.each([
  ['c', 'c'],
  ['c ^e', 'ce'],
  ['c ^e ^c', 'e'],
  ['d +b', 'bcd'],
  ['d +b +e', 'de'],
  ['a ^c ^+e', 'acde'],
])('clicks on %s (^ with Ctrl, + with Shift) select %s', (clicks, expected) => {
  const selection = clicks.split(' ').reduce<Selection<string>>((before, click) => {
    return select([...'abcde'], before, click.slice(-1), {
      ctrlKey: click.includes('^'),
      shiftKey: click.includes('+'),
    });
  }, NOTHING);
  expect([...selection.chosen].sort().join('')).toBe(expected);
});

test('every button gets a letter of its own, as far as there are some', () => {
  const labels = ['Enregistrer', 'Écraser', 'Ne pas enregistrer', 'Annuler', 'E', '1'];
  expect(accessKeys(labels)).toEqual(['E', 'c', 'N', 'A', '', '']);
});
