import { expect, test } from 'vitest';
import { figuresInRows } from './figuresInRows';

const item = (str: string, x: number, row: number, hasEOL = false) => ({
  str,
  transform: [1, 0, 0, 1, x, 700 - 12 * row],
  width: 5 * str.length,
  height: 10,
  hasEOL,
});
type Item = ReturnType<typeof item>;

const textOf = (items: readonly (Item | { type: string })[]) =>
  items.map(part => ('type' in part ? `${part.type.charAt(0)}|` : part.str + (part.hasEOL ? '\n' : ''))).join('');

const LABELS = ['Eau', 'Gaz', 'Loyer'];

test('figures that a file writes after all labels follow in their rows, within their own marked content', () => {
  const labels = LABELS.flatMap((label, row) => [
    { type: 'begin' },
    item(label, 50, row, true),
    { type: 'endMarkedContent' },
  ]);
  const figures = LABELS.flatMap((_, row) => [
    item(`${row}1,50`, 200, row),
    item(' ', 220, row),
    item('-2,00', 300, row, true),
  ]);
  const around = [item('Budget', 50, -2, true), item('Page 1', 50, 9, true)] as const;
  const found = figuresInRows<Item>([around[0], ...labels, ...figures, around[1]]);
  expect(textOf(found)).toBe('Budget\nb|Eaue| 01,50 -2,00\nb|Gaze| 11,50 -2,00\nb|Loyere| 21,50 -2,00\nPage 1\n');
});

test('an amount that a statement writes before the name of its row follows behind that', () => {
  const rows = LABELS.flatMap((label, row) => [
    item('01/12', 20, row),
    item(' ', 45, row),
    item('29,60', 300, row),
    item(label, 80, row, true),
  ]);
  expect(textOf(figuresInRows(rows))).toBe('01/12 Eau 29,60\n01/12 Gaz 29,60\n01/12 Loyer 29,60\n');
});

test('columns of an article follow one after the other, and a table that is in order stays as it is', () => {
  const article = [50, 300].flatMap(x =>
    ['Le maire', 'en 2026', 'décide', 'ceci'].map((str, row) => item(str, x, row)),
  );
  const table = LABELS.flatMap((label, row) => [
    item(label, 50, row),
    item(' ', 80, row),
    item('1,50', 200, row, true),
  ]);
  for (const items of [article, table]) expect(figuresInRows(items)).toBe(items);
});
