import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { cellFinder, findDrawnTables } from './findDrawnTables';

test('a box of a form stays one, though short lines for single letters end in it', () => {
  const level = [...[0, 100].map((y): Rect => [0, y, 600, y]), [300, 50, 600, 50] as Rect];
  const uprights = [...[0, 300, 600].map((x): Rect => [x, 0, x, 100]), ...[100, 200].map((x): Rect => [x, 0, x, 20])];
  const cellAt = cellFinder(findDrawnTables([...level, ...uprights]));
  expect(cellAt?.(150, 10)).toBe(cellAt?.(50, 90));
  expect(cellAt?.(400, 10)).not.toBe(cellAt?.(400, 90));
});
