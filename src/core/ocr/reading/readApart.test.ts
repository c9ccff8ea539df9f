import { expect, test } from 'vitest';
import type { GrayImage } from '../picture/grayImage';
import { readApart } from './readApart';

const [WIDTH, HEIGHT] = [300, 60];

/** Digits 20 pixels high and 12 wide at these places. */
function figures(places: readonly number[]): GrayImage {
  const data = new Uint8Array(WIDTH * HEIGHT).fill(240);
  for (const x of places) {
    for (let y = 20; y < 40; y++) {
      data.fill(20, y * WIDTH + x, y * WIDTH + x + 12);
      if (y > 22 && y < 37) data.fill(240, y * WIDTH + x + 3, y * WIDTH + x + 9);
    }
  }
  return { width: WIDTH, height: HEIGHT, data };
}

const box = (x0: number, x1: number) => ({ x0, x1, y0: 20, y1: 40 });
const cells = [box(0, 60), box(60, 200)].map(cell => ({ ...cell, y0: 10, y1: 50 }));
const table = { box: { x0: 0, x1: 200, y0: 10, y1: 50 }, lines: [], cells };

test.each([
  ['far apart', [20, 90, 105, 120], [], ['5', '215']],
  ['in two cells', [40, 68, 83, 98], [table], ['5', '215']],
  ['as wide apart as thousands', [20, 45, 60, 75], [], ['5521']],
])(
  'two figures that were read as one are read by themselves where they stand %s',
  async (_case, places, tables, texts) => {
    const bbox = box(places[0] ?? 0, (places.at(-1) ?? 0) + 12);
    const lines = [{ baseline: bbox, words: [{ text: '5521', confidence: 90, bbox, line: 0 }] }];
    const read = await readApart(
      async ({ width, height }) => {
        const bbox = { x0: 10, x1: width - 10, y0: 10, y1: height - 10 };
        return [{ baseline: bbox, words: [{ text: width < 40 ? '5' : '215', confidence: 90, bbox, line: 0 }] }];
      },
      { image: figures(places), dpi: 300, codes: ['fra'], tables },
      lines,
    );
    const words = read.flatMap(({ words }) => words);
    expect(words.map(({ text }) => text)).toEqual(texts);
    expect(words.at(-1)?.bbox.x1).toBe(bbox.x1);
  },
);

test.each([
  ['far apart', '1 u 12,07', [20, 60]],
  ['near each other', 'Lu 12,07', [20, 36]],
])('a short word beside figures whose letters stand %s reads “%s”', async (_case, texts, places) => {
  const bbox = box(20, (places.at(-1) ?? 0) + 12);
  const words = [
    { text: 'Lu', confidence: 53, bbox, line: 0 },
    { text: '12,07', confidence: 95, bbox: box(200, 260), line: 0 },
  ];
  const parts = ['1', 'u'];
  const read = await readApart(
    async () => [{ baseline: bbox, words: [{ text: parts.shift() ?? '', confidence: 90, bbox, line: 0 }] }],
    { image: figures(places), dpi: 300, codes: ['fra'], tables: [] },
    [{ baseline: bbox, words }],
  );
  expect(read.flatMap(({ words }) => words.map(({ text }) => text)).join(' ')).toBe(texts);
});
