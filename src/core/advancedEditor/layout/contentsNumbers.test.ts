import { expect, test } from 'vitest';
import { followContents, type PageTexts, readContents } from './contentsNumbers';

/** « a: One / Two #3 » is a page with the id `a`, two texts and the printed number 3. A tab parts texts on one line. */
const pagesOf = (notation: string): PageTexts[] =>
  notation.split(' | ').map(page => {
    const [, id = '', said = '', number] = /^(\w+): (.*?)(?: #(\d+))?$/.exec(page) ?? [];
    const texts = said.split(' / ').flatMap((line, row) =>
      line.split('\t').map((text, column) => {
        const [, key = `${row}.${column}`, own = ''] = /^(?:<(.*?)>)?(.*)$/.exec(text) ?? [];
        return {
          key,
          text: own,
          bbox: [20 + 200 * column, 700 - 20 * row, 120 + 200 * column, 710 - 20 * row] as const,
        };
      }),
    );
    return { id, texts, number: number ? Number(number) : undefined };
  });

const DOTS = 'But ...... 2 / Lieu ...... 2 / Prix ...... 3 / Durée ...... 3';
const BESIDE = 'Sommaire / But\t2 / Lieu\t2 / Prix\t3 / Durée\t3';
const REST = 'b: x / But / Lieu | c: x / Prix / y / Durée';

test.each([
  [
    'a page comes between',
    `a: ${DOTS} | ${REST}`,
    `a: ${DOTS} | b: x / But | n: Lieu | c: x / Prix / y / Durée`,
    '2 3 4 4',
  ],
  [
    'a heading goes to the next page',
    `a: ${DOTS} | ${REST}`,
    `a: ${DOTS} | b: x / But | c: <p1-0>Lieu / <1.0>Prix / y / Durée`,
    '2 3 3 3',
  ],
  [
    'and its line has another word',
    `a: ${DOTS} | ${REST}`,
    `a: ${DOTS.replace('Lieu', 'Lieu exact')} | b: x / But | c: <p1-0>Lieu / <1.0>Prix / y / Durée`,
    '2 3 3 3',
  ],
  ['the numbers stand apart, without dots', `a: ${BESIDE} | ${REST}`, `a: ${BESIDE} | n: new | ${REST}`, '3 3 4 4'],
  [
    'such numbers are those of a table',
    `a: ${BESIDE.slice(11)} | ${REST}`,
    `a: ${BESIDE.slice(11)} | n: new | ${REST}`,
    '2 2 3 3',
  ],
  [
    'the pages have other numbers printed on them',
    `t: Acte | a: ${DOTS} #1 | b: x / But / Lieu #2 | c: x / Prix / y / Durée #3`,
    `t: Acte | n: blank | a: ${DOTS} #1 | b: x / But / Lieu #2 | c: x / Prix / y / Durée #3`,
    '2 2 3 3',
  ],
  [
    'each page has the name of a heading above its text',
    `a: ${DOTS} | b: Prix / But / Lieu | c: Prix / Prix / y / Durée`,
    `a: ${DOTS} | b: Prix / But / Lieu | c: Prix / z | n: Prix / <p1-0>Prix / y / Durée`,
    '2 2 4 4',
  ],
  [
    'one of its numbers was wrong before',
    `a: ${DOTS.replace('Durée ...... 3', 'Durée ...... 2')} | ${REST}`,
    `a: ${DOTS.replace('Durée ...... 3', 'Durée ...... 2')} | n: new | ${REST}`,
    '3 3 4 4',
  ],
  [
    'a heading has other words than its line',
    `a: ${DOTS.replace('Lieu', 'Article 7 Lieu')} | b: x / But / Article 7 Place | c: x / Prix / y / Durée`,
    `a: ${DOTS.replace('Lieu', 'Article 7 Lieu')} | b: x / But | c: <p1-0>Article 7 Place / <1.0>Prix / y / Durée`,
    '2 3 3 3',
  ],
  [
    'nobody knows where a heading has gone',
    `a: ${DOTS} | ${REST}`,
    `a: ${DOTS} | b: x / But | c: x / Prix / y / Durée`,
    '2 2 3 3',
    'told',
  ],
])('the contents name the right pages when %s', (_, before, after, expected, told?: string) => {
  const contents = readContents(pagesOf(before));
  const now = pagesOf(after);
  const { changes, isSure } = contents ? followContents(contents, now, () => undefined) : { changes: [], isSure: true };
  const [first] = now.filter(({ id }) => id === 'a');
  const texts = first?.texts.map(({ key, text }) =>
    changes
      .filter(change => change.key === key && now[change.page]?.id === 'a')
      .reduce((text, { start, end, by }) => text.slice(0, start) + by + text.slice(end), text),
  );
  expect(texts?.flatMap(text => /\d+$/.exec(text) ?? []).join(' ')).toBe(expected);
  expect(isSure).toBe(!told);
});
