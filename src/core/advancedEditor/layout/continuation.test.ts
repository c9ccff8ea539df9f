import { expect, test } from 'vitest';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import { continueTexts } from './continuation';

const SIZE = { width: 595, height: 842 };
const MARGINS = { top: 72, bottom: 36 };
const text = (top: number, lines: number, x = 100) => ({
  x,
  top,
  width: 200,
  text: Array.from({ length: lines }, (_, line) => `${top}.${line}`).join('\n'),
  style: { ...DEFAULT_TEXT_STYLE, size: 10 },
  spans: [{ start: 0, end: 3, style: { bold: true } }],
});

const placesOf = (...texts: ReturnType<typeof text>[]) =>
  continueTexts(texts, SIZE, MARGINS).map(({ page, top }) => [page, top]);

test('texts keep their distances on the next page, and turn it where there is no more room', () => {
  expect(placesOf(text(900, 2), text(850, 2))).toEqual([
    [0, 72],
    [0, 122],
  ]);
  expect(placesOf(text(850, 25), text(1150, 25), text(1450, 25))).toEqual([
    [0, 72],
    [0, 372],
    [1, 72],
  ]);
});

test('a text that is longer than a page goes on on the next, and loses no line', () => {
  const long = text(850, 100);
  const parts = continueTexts([long], SIZE, MARGINS);
  expect(parts.map(({ page }) => page)).toEqual([0, 1]);
  expect(parts.map(part => part.text).join('\n')).toBe(long.text);
  expect(parts.map(({ spans }) => spans.length)).toEqual([1, 0]);
});
