import { expect, test } from 'vitest';
import type { RichTextRun } from '../annotation';
import { layoutRich } from './richLayout';
import { measureText } from './textFrame';

/** Each letter is 6 points wide. */
const linesOf = (runs: RichTextRun[], maxWidth?: number) =>
  layoutRich(runs, 10, { family: 'courier' }, maxWidth).map(({ segments, last }) => {
    const pieces = segments.map(({ text, bold, foreign }) => (bold ? `*${text}*` : foreign ? `<${text}>` : text));
    return pieces.join('|') + (last ? '.' : '');
  });
const bold = (text: string): RichTextRun => ({ text, bold: true });

test.each<[string, (string | RichTextRun)[], number | undefined, string[]]>([
  ['nothing', [], undefined, ['.']],
  ['an empty line', ['a\n\nb'], undefined, ['a.', '.', 'b.']],
  ['spaces of a line that does not wrap', ['  a  b  '], undefined, ['  a  b.']],
  ['runs that look alike', [bold('a'), '', bold('b')], undefined, ['*ab*.']],
  ['words', ['one two  three'], 50, ['one two', 'three.']],
  ['a word in two looks', ['one ', bold('two'), ','], 46, ['one', '*two*|,.']],
  ['a word that is too long', ['a abcdefgh i'], 20, ['a', 'abc', 'def', 'gh', 'i.']],
  ['a frame narrower than a letter', ['ab'], 1, ['a', 'b.']],
  ['unbreakable spaces', ['un 12\u202f500\xa0€'], 50, ['un', '12\xa0500\xa0€.']],
  ['odd characters', ['a\tb\u2003c\u200bd\xade\r\nf'], undefined, ['a b cde.', 'f.']],
  ['a name in one font', ['de Łódź, 3≤4'], undefined, ['de |<Łódź>|, 3|<≤>|4.']],
  ['accents apart from their letters', ['e\u0301t\u0301'], undefined, ['<ét\u0301>.']],
  ['signs of several characters', ['👩‍👩‍👧👍🏽x\u0301'], 13, ['<👩‍👩‍👧>', '<👍🏽>', '<x\u0301>.']],
  ['words from right to left', ['a שלום 12 עולם b'], undefined, ['a |<שלום 12 עולם>| b.']],
])('%s in lines', (_case, runs, maxWidth, lines) => {
  expect(
    linesOf(
      runs.map(run => (typeof run === 'string' ? { text: run } : run)),
      maxWidth,
    ),
  ).toEqual(lines);
});

test.each([
  ['Łódź', 'Lódz'],
  ['e\u0301', 'é'],
  ['12\u202f500 €', '12 500 €'],
  ['привет', 'nnnnnn'],
  ['a≠b\n', 'a=b'],
])('%j is as wide as %j', (text, like) => {
  expect(measureText(text, 10, true)).toBeCloseTo(measureText(like, 10, true));
});

test('a raised text is smaller', () => {
  const [line] = layoutRich([{ text: 'm' }, { text: '2', script: 'sup' }], 10, { family: 'courier' });
  expect(line?.segments).toMatchObject([
    { size: 10, rise: 0, width: 6 },
    { size: 6.5, rise: expect.closeTo(3.3), width: 3.9 },
  ]);
});
