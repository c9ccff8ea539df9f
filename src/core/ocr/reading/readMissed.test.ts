import { expect, test } from 'vitest';
import type { GrayImage } from '../picture/grayImage';
import type { PixelBox } from '../picture/pixelBox';
import type { EngineWord } from './engineWord';
import { readMissed } from './readMissed';

/** A page whose lines are letters side by side, black on white or the other way round. */
function page(lines: readonly (PixelBox & { isLight?: boolean })[]): GrayImage {
  const [width, height] = [1200, 1000];
  const data = new Uint8Array(width * height).fill(255);
  const fill = ({ x0, x1, y0, y1 }: PixelBox, shade: number) => {
    for (let y = y0; y < y1; y++) data.fill(shade, y * width + x0, y * width + x1);
  };
  for (const { isLight, ...box } of lines) {
    const high = box.y1 - box.y0;
    if (isLight) fill({ x0: 0, x1: width, y0: box.y0 - high, y1: box.y1 + high }, 40);
    for (let x0 = box.x0; x0 < box.x1; x0 += high)
      for (const part of [
        { ...box, x0, x1: x0 + high / 5 },
        { ...box, x0, x1: x0 + 0.7 * high, y1: box.y0 + high / 5 },
      ])
        fill(part, isLight ? 255 : 0);
  }
  return { width, height, data };
}

test.each([
  ['much larger than the others', { x0: 300, x1: 900, y0: 300, y1: 420 }, 'Collège CERTIFICAT scolarité 2026'],
  ['light on a dark bar', { x0: 300, x1: 600, y0: 400, y1: 430, isLight: true }, 'Collège CERTIFICAT scolarité 2026'],
  ['at the end of a line', { x0: 700, x1: 900, y0: 600, y1: 630 }, 'Collège scolarité CERTIFICAT 2026'],
])('a line that the engine leaves out is read by itself, and comes in its place: %s', async (_case, missed, text) => {
  const known = [
    { text: 'Collège', x0: 300, x1: 600, y0: 100, y1: 130 },
    { text: 'scolarité', x0: 300, x1: 600, y0: 600, y1: 630 },
    { text: '2026', x0: 300, x1: 600, y0: 800, y1: 830 },
  ];
  const lines = known.map(({ text, ...bbox }, line) => ({
    baseline: bbox,
    words: [{ text, bbox, line, confidence: 95 }],
  }));
  const asked: GrayImage[] = [];
  const read = await readMissed(
    async picture => {
      asked.push(picture);
      const { width, height } = picture;
      const bbox = { x0: 0.1 * width, x1: 0.9 * width, y0: 0.3 * height, y1: 0.7 * height };
      return [{ baseline: bbox, words: [{ text: 'CERTIFICAT', confidence: 90, bbox, line: 0 }] }];
    },
    { image: page([...known, missed]), dpi: 300, codes: ['fra'] },
    lines,
  );
  const words = read.flatMap(({ words }) => words);
  expect(words.map(({ text }) => text).join(' ')).toBe(text);
  const { x0, x1, y0, y1 } = (words.find(({ text }) => text === 'CERTIFICAT') as EngineWord).bbox;
  expect([x0 > missed.x0, x1 < missed.x1, (y0 + y1) / 2]).toEqual([
    true,
    true,
    expect.closeTo((missed.y0 + missed.y1) / 2, -1),
  ]);
  expect(asked).toHaveLength(1);
  // As the others: dark on light, and no higher.
  const [{ height, data }] = asked as [GrayImage];
  expect(height).toBeLessThan(100);
  expect(data.filter(shade => shade > 128).length).toBeGreaterThan(data.length / 2);
});
