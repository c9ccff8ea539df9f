import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { applyMatrix, boundsUnder, type Matrix } from '../../geometry/geometry';
import { letterShape } from '../../text/glyphs/letterShape';
import type { OcrWord } from '../../text/ocrWord';
import { isGarbled } from './isGarbled';
import { ocrTextItems } from './ocrTextItems';

const SIZE = 10;

/** Words as recognition gives them: each box hugs the letters that a line of this size has there. */
function scanned(text: string, toPage: Matrix = [1, 0, 0, 1, 0, 0]): OcrWord[] {
  return text.split('\n').flatMap((line, row) => {
    let x = 20;
    return line.split(' ').map(text => {
      const shapes = Array.from(text, letter => letterShape(letter) ?? { above: 0.86, below: -0.1 });
      const above = Math.max(...shapes.map(shape => shape.above));
      const below = Math.min(...shapes.map(shape => shape.below));
      const width = shapes.length * 0.55 * SIZE;
      const base = 170 - 13 * row;
      const rect = boundsUnder(toPage, [x, base + below * SIZE, x + width, base + above * SIZE]);
      x += width + 3;
      return { text, rect };
    });
  });
}

const TEXT = `Reçu le 3 mai\non en a vu une\nZażółć gęślą jaźń\nСъешь же ещё\nπάνω από τον\n東京都 千代田区\n모든 국민은\nun œuf 𠮷野 😀`;
/** About a point between the first lines. */
function spin(degrees: number): Matrix {
  const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
  return [cos, sin, -sin, cos, 20 - 20 * cos + 157 * sin, 157 - 20 * sin - 157 * cos];
}

const TURNS: readonly [string, string, Matrix][] = [
  ['upright', '', [1, 0, 0, 1, 0, 0]],
  ['on its side', '/Rotate 90', [0, 1, -1, 0, 300, 0]],
  ['upside down', '/Rotate 180', [-1, 0, 0, -1, 300, 300]],
  ['on its other side', '/Rotate 270', [0, -1, 1, 0, 0, 300]],
  ['a little askew', '', spin(0.7)],
];

test.each(TURNS)('recognised words are written line by line, in every script: %s', async (_, entries, toPage) => {
  const { page, save } = await opened(handmade('A1 A2', { A1: `/MediaBox[0 0 300 300]${entries}` }));
  const ocrWords = scanned(TEXT, toPage);
  const { pages, fonts, words } = await save([page(0, { ocrWords }), page(1, { ocrWords })]);

  const lines = pages()[0]
    ?.split('\n')
    .filter(line => line && line !== 'A1');
  expect(lines).toEqual(TEXT.split('\n'));
  // One font for the file, embedded, and with the texts of its codes.
  expect(fonts().filter(font => /yes +yes +yes/.test(font))).toHaveLength(1);
  const [first, second] = words().filter(({ text }) => /Reçu|jaźń/.test(text));
  expect([first?.x1, second?.x2]).toEqual([expect.closeTo(20, 0), expect.closeTo(20 + 15 * 5.5 + 6, 0)]);
});

test.each(TURNS)('they can be selected before that: %s', (_, __, toPage) => {
  const items = ocrTextItems([...scanned(TEXT, toPage), { text: ' ', rect: [0, 0, 9, 9] }]);
  expect(items.map(({ str, hasEOL }) => str + (hasEOL ? '\n' : '')).join('')).toBe(`${TEXT}\n`);
  const [x, y] = applyMatrix(toPage, [20, 170]);
  expect(items[0]?.transform.slice(4)).toEqual([expect.closeTo(x, 0), expect.closeTo(y, 0)]);
  expect(items[0]?.height).toBeCloseTo(SIZE, 0);
});

test.each([
  ['Reçu n° 12', false],
  [`Li${' .'.repeat(40)} 3`, false],
  [`Nom :${'_'.repeat(40)}`, false],
  ['\ue001\ue002', false],
  ['\ue001 \ue002 \ue003', true],
  ['ab□□', true],
  ['!"#$%&()*+,-a', true],
])('"%s" is garbled: %s', (text, garbled) => expect(isGarbled(text)).toBe(garbled));
