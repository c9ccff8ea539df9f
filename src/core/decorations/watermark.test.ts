import { expect, test } from 'vitest';
import { stampJitter } from './watermark';

test('a page keeps its jitter, so that saving again does not move the watermark', () => {
  expect(stampJitter(7)).toEqual({
    angle: expect.closeTo(0.023),
    dx: expect.closeTo(0.532),
    dy: expect.closeTo(-3.032),
  });
});

test('pages differ, within 3 degrees and 4 points', () => {
  const jitters = Array.from({ length: 500 }, (_, index) => stampJitter(index + 1));
  expect(new Set(jitters.map(({ angle }) => angle)).size).toBe(500);
  expect(jitters.filter(({ angle, dx, dy }) => Math.abs(angle) > 3 || Math.abs(dx) > 4 || Math.abs(dy) > 4)).toEqual(
    [],
  );
});
