import { expect, test } from 'vitest';
import { textWidth } from '../addedObjects/textRuns';
import { withBates } from './bates';
import { placeBands } from './placeDecorations';

test.each([
  [595, 842, 10],
  [65, 50, 10],
  [30, 6, 4.7],
])('on a page of %i × %i the number is whole', (width, height, size) => {
  const settings = { ...withBates(null), size: 10 };
  const context = { page: 1, pages: 1, title: '', author: '', subject: '', date: new Date() };
  const [{ text, style, x, y } = expect.fail()] = placeBands(settings, [0, 0, width, height], 0, context).lines;
  expect([text, Math.round(style.size * 10) / 10]).toEqual(['VEXA-000001', size]);
  expect(Math.min(x, y, width - x - textWidth(text, style))).toBeGreaterThan(-0.001);
});
