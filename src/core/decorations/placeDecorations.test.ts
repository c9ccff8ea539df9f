import { expect, test } from 'vitest';
import { textWidth } from '../addedObjects/textRuns';
import { withBates } from './bates';
import { DEFAULT_HEADER_FOOTER } from './headerFooter';
import { placeBands, placeWatermark } from './placeDecorations';
import { DEFAULT_WATERMARK } from './watermark';

const CONTEXT = { page: 1, pages: 1, title: '', author: '', subject: '', date: new Date() };

test.each([
  [595, 842, 10],
  [65, 50, 10],
  [30, 6, 4.7],
])('on a page of %i × %i the number is whole', (width, height, size) => {
  const settings = { ...withBates(null), size: 10 };
  const [{ text, style, x, y } = expect.fail()] = placeBands(settings, [0, 0, width, height], 0, CONTEXT).lines;
  expect([text, Math.round(style.size * 10) / 10]).toEqual(['VEXA-000001', size]);
  expect(Math.min(x, y, width - x - textWidth(text, style))).toBeGreaterThan(-0.001);
});

test.each([
  [0, 595],
  [45, 595 * Math.SQRT2],
  [90, 842],
])('at %i° a long watermark is all on the page, and a short one as large as was chosen', (angle, room) => {
  const place = (text: string) =>
    placeWatermark({ ...DEFAULT_WATERMARK, text, angle }, [0, 0, 595, 842], 0, CONTEXT)?.line ?? expect.fail();
  const long = place('Sous embargo jusqu’au 23 janvier à 11 h 30');
  expect(textWidth(long.text, long.style)).toBeLessThan(room + 0.001);
  expect(place('COPIE').style.size).toBe(DEFAULT_WATERMARK.size);
});

test('the texts of a header stand beside each other, however long they are', () => {
  const header = {
    left: 'Direction de la communication '.repeat(2),
    center: '',
    right: 'Dossier de presse '.repeat(4),
  };
  const settings = { ...DEFAULT_HEADER_FOOTER, header, size: 12 };
  const [left, right] = placeBands(settings, [0, 0, 595, 842], 0, CONTEXT).lines;
  if (!left || !right) throw new Error('a text is missing');
  expect(left.x + textWidth(left.text, left.style)).toBeLessThan(right.x);
});
