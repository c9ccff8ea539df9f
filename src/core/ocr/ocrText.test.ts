import { expect, test } from 'vitest';
import { isGarbled } from './isGarbled';
import { ocrTextItems } from './ocrTextItems';

test('recognised words come line by line, from left to right', () => {
  const word = (text: string, x: number, y: number) => ({ text, rect: [x, y, x + 30, y + 10.7] as const });
  const items = ocrTextItems([word('trois', 0, 94), word('deux', 40, 100), word(' ', 80, 100), word('un', 0, 96)]);
  expect(items.map(({ str, hasEOL }) => str + (hasEOL ? '\n' : '')).join('')).toBe('un deux\ntrois\n');
  expect(items[0]?.transform).toEqual([10, 0, 0, 10, 0, 98.2].map(value => expect.closeTo(value)));
});

test.each([
  ['Reçu n° 12', false],
  ['\ue001\ue002', false],
  ['\ue001 \ue002 \ue003', true],
  ['ab□□', true],
  ['!"#$%&()*+,-a', true],
])('"%s" is garbled: %s', (text, garbled) => expect(isGarbled(text)).toBe(garbled));
