import { expect, test } from 'vitest';
import { compareTexts } from '../compareTexts';
import { collectWords } from '../reading/pageWords';
import { createVocabulary } from '../reading/vocabulary';

/** Each cell is a column of lines. */
type Row = readonly (readonly string[])[];

function compare(...versions: Row[][]) {
  const vocabulary = createVocabulary();
  const [older = [], newer = []] = versions.map(pages =>
    pages.map(cells => {
      const words = collectWords(vocabulary, ([, y]) => 1 - y / 1000);
      for (const [column, lines] of cells.entries())
        for (const [at, line] of lines.entries()) {
          const [x, y] = [100 + 250 * column, 700 - 20 * at];
          words.newLine();
          for (const [rank, word] of line.split(' ').entries())
            words.add(word, [x + 100 * rank, y, x + 100 * rank + 90, y + 10]);
        }
      return { ...words.finish(), hasSpaces: true };
    }),
  );
  return compareTexts(older, newer, vocabulary).differences.map(({ before, after }) => `${before} > ${after}`);
}

const lines = (name: string) => Array.from({ length: 20 }, (_, at) => `${name}${at}a ${name}${at}b`);

test('cells side by side that a page breaks off earlier have not changed', () => {
  const [left, right] = [lines('un'), lines('deux')];
  const brokenAt = (at: number, title: string[]): Row[] => [
    [[...title, ...left.slice(0, at)], right.slice(0, at)],
    [left.slice(at), right.slice(at)],
  ];
  expect(compare(brokenAt(12, []), brokenAt(9, ['titre neuf']))).toEqual([' > titre neuf']);
  expect(compare(brokenAt(9, []), brokenAt(12, []))).toEqual([]);
});

test('the last word of a cell has not changed where it begins the next page, and an answer has that goes into the next row', () => {
  const [one, whole] = [lines('un'), [['le procès-verbal', 'signé'], ['12 €']] as const];
  const [broken, rest] = [[['le procès-verbal'], ['12 €']], [['signé']]];
  expect(compare([[one], whole, [one]], [[one], broken, [...rest, one]])).toEqual([]);
  const row = (name: string, answer = ''): Row => [[name], ...(answer ? [[answer]] : [])];
  expect(compare([row('lot un', 'oui'), row('lot deux')], [row('lot un'), row('lot deux', 'oui')])).toHaveLength(2);
});

test('a clause that goes behind the next one is told, also where a page ends between them', () => {
  const [one, two, three, four] = ['un', 'deux', 'trois', 'quatre'].map(lines) as [
    string[],
    string[],
    string[],
    string[],
  ];
  const moved = compare(
    [[[...one, ...two.slice(0, 4), ...three.slice(0, 5)]], [four]],
    [[[...one, ...three.slice(0, 5)]], [[...two.slice(0, 4), ...four]]],
  );
  expect(moved).toHaveLength(2);
});
