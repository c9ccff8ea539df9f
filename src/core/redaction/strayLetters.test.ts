import { expect, test } from 'vitest';
import { drawnFont, evenFont, pageWith } from '../../../test/fixtures/textPages';
import type { Rect } from '../geometry/geometry';
import { readPageText } from '../text/readPageText';
import { strayLetters } from './strayLetters';

test.each<[zone: string, Rect, letters: number[]]>([
  ['its line alone', [9, -2, 26, 9], []],
  ['a touch of the next line, whose letters stay', [9, -7, 26, 9], []],
  ['a part of the next line, whose letters go too', [9, -9, 26, 9], [10, 15, 20]],
])('a zone covers %s', (_, zone, letters) => {
  const content = 'BT /F 10 Tf 10 0 Td (mno) Tj 0 -12 Td (mno) Tj ET';
  const stray = strayLetters(readPageText(pageWith(content, { Font: { F: evenFont({}) } })), zone);
  expect(stray.map(([x]) => Math.floor(x))).toEqual(letters);
});

test('a signature that is one letter is shown whole', () => {
  const F = drawnFont({ S: '0 0 6000 3000 re f' });
  const text = readPageText(pageWith('BT /F 10 Tf (S) Tj ET', { Font: { F } }));
  expect(strayLetters(text, [40, 20, 70, 40]).map(box => box.map(Math.round))).toEqual([[-0, -0, 60, 30]]);
});
