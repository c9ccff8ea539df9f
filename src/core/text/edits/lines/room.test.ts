import { expect, test } from 'vitest';
import { roomAmong } from './room';

const line = (from: number, to: number, low: number) => ({ from, to, low, high: low + 10 });

test.each([
  ['full lines', [540, 540, 540, 540], 540],
  ['lines that end anywhere', [512, 536, 487, 521], 536],
])('beside a wide left margin, a header has as much room as the text below it: %s', (_, ends, column) => {
  const around = ends.map((to, at) => line(170, to, 700 - 20 * at));
  expect(roomAmong(line(170, 400, 780), around, [0, 595], 9).column).toBe(column);
});

test('beside another column, a line ends where the longest ones of its own do', () => {
  const columns = Array.from({ length: 20 }, (_, at) => [
    line(60, 288 - (at % 5) * 7, 700 - 20 * at),
    line(307, 535 - (at % 4) * 9, 700 - 20 * at),
  ]);
  expect(roomAmong(line(60, 200, 720), columns.flat(), [0, 595], 11).column).toBeLessThan(290);
});

test('on a page with a header and a footer alone, these tell how far text reaches', () => {
  expect(roomAmong(line(170, 400, 780), [line(450, 540, 40)], [0, 595], 9).column).toBe(540);
});

test('a full line with an indent is no text at the right, though a page number ends there too', () => {
  const around = [line(500, 540, 800), line(73, 540, 700), line(51, 540, 680), line(51, 400, 660), line(51, 540, 600)];
  expect(roomAmong(line(73, 540, 620), around, [0, 595], 11).align).toBe('left');
});

test('a title is not in the middle because one of the many cells below it has its middle there by chance', () => {
  const cells = Array.from({ length: 12 }, (_, at) => line(150, 210 + 9 * (at % 6), 700 - 15 * at));
  expect(roomAmong(line(51, 312, 730), cells, [0, 595], 11).align).toBe('left');
});

test('a label of a table reaches up to the amounts, however long the others are', () => {
  const rows = Array.from({ length: 20 }, (_, at) => [
    line(60, 288 - (at % 5) * 7, 700 - 20 * at),
    line(400 + (at % 3) * 5, 440, 700 - 20 * at),
  ]);
  const { column } = roomAmong(line(60, 200, 720), [...rows.flat(), line(405, 440, 720)], [0, 595], 11);
  expect(column).toBeGreaterThan(380);
  expect(column).toBeLessThan(400);
});
