import { expect, test } from 'vitest';
import { IDENTITY } from '../../document/geometry';
import { likelyTurn } from './likelyTurn';

const SIDE = 900;
const bbox = { x0: 100, y0: 100, x1: 800, y1: 800 };

test('a page of unknown language is turned by what its Latin letters say', async () => {
  const asked: string[] = [];
  const picture = {
    width: SIDE,
    height: SIDE,
    dpi: 300,
    toPage: IDENTITY,
    // Its first pixel tells how it lies.
    draw: ([cos, sin]: readonly number[], size: { width: number; height: number }) => ({
      ...size,
      data: new Uint8Array(SIDE * SIDE).fill(cos === -1 ? 180 : sin === 1 ? 90 : 0, 0, 1),
    }),
  };
  const turn = await likelyTurn(
    async ({ data }, _dpi, codes) => {
      asked.push(codes.join('+'));
      const words = [{ text: 'conseil', confidence: data[0] === 180 ? 90 : 45, bbox, line: 0 }];
      return [{ paragraph: 0, bbox, baseline: bbox, words }];
    },
    picture,
    { among: ['fra', 'eng', 'jpn', 'kor'] },
    { words: [], matrix: IDENTITY },
  );
  expect(turn).toBe(180);
  expect(asked).toEqual(['fra', 'fra', 'fra', 'fra']);
});
