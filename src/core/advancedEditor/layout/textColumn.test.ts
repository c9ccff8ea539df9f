import { expect, test } from 'vitest';
import { type ColumnText, textColumn } from './textColumn';

const text = (from: number, to: number, top: number, lines = 4): ColumnText => ({
  along: [from, to],
  perp: [top - 15 * lines, top],
  lines,
});
const heading = text(50, 120, 700, 1);

test.each([
  [
    'the text below it, as far as the longest of its column reaches',
    [text(50, 500, 680), text(50, 520, 500)],
    [50, 520],
  ],
  ['the text around, not the list next to it', [text(48, 490, 740, 2), text(30, 500, 600)], [30, 500]],
  ['its own column of two', [text(50, 290, 680), text(310, 550, 710), text(50, 550, 800)], [50, 290]],
  ['a centred heading in the text around', [text(20, 500, 680)], [20, 500]],
  ['the margins of a page that has no such text', [text(60, 130, 650, 1)], [50, 550]],
  ['what stands in the same line', [text(50, 500, 680), text(300, 350, 700, 1)], [50, 300]],
] as const)('a heading is aligned in %s', (_, others, expected) => {
  expect(textColumn(heading, others, [0, 600])).toEqual(expected);
});

test('a long paragraph is aligned in its own width', () => {
  expect(textColumn(text(50, 300, 700), [text(50, 500, 600)], [0, 600])).toEqual([50, 300]);
});
