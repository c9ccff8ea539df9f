import { expect, test } from 'vitest';
import { applyMatrix, type Rect } from '../../geometry/geometry';
import { reduceGray } from './grayImage';
import type { PagePicture } from './pagePicture';
import { unreadAreas } from './unreadAreas';

/** Pixels of a page of A4 at 150 dots per inch. */
const [WIDTH, HEIGHT] = [1240, 1754];
const toPage = [0.48, 0, 0, -0.48, 0, 842] as const;

const onPage = ([x0, y0, x1, y1]: Rect): Rect => {
  const [[left, top], [right, bottom]] = [applyMatrix(toPage, [x0, y0]), applyMatrix(toPage, [x1, y1])];
  return [left, bottom, right, top];
};

function pictureOf(boxes: readonly Rect[]): PagePicture {
  const data = new Uint8Array(WIDTH * HEIGHT).fill(255);
  for (const [x0, y0, x1, y1] of boxes) for (let y = y0; y < y1; y++) data.fill(0, y * WIDTH + x0, y * WIDTH + x1);
  const draw: PagePicture['draw'] = (_, size) => reduceGray({ width: WIDTH, height: HEIGHT, data }, size);
  return { width: WIDTH, height: HEIGHT, dpi: 150, toPage, draw };
}

/** Letters like an L, side by side. */
const word = ([x0, y0, x1, y1]: Rect): Rect[] =>
  Array.from({ length: Math.floor((x1 - x0) / 20) }, (_, at) => x0 + 20 * at).flatMap((x): Rect[] => [
    [x, y0, x + 4, y1],
    [x, y1 - 4, x + 14, y1],
  ]);

test('a name that was not recognised is told, and a rule, a bar code or a photograph is not', () => {
  const read: Rect = [200, 200, 600, 220];
  const name: Rect = [200, 300, 400, 320];
  const rule: Rect = [200, 400, 1000, 403];
  const bars = Array.from({ length: 40 }, (_, at): Rect => [200 + 9 * at, 500, 204 + 9 * at, 530]);
  const photograph: Rect = [200, 700, 800, 1200];
  const picture = pictureOf([...word(read), ...word(name), rule, ...bars, photograph]);
  const [found, ...others] = unreadAreas(picture, [onPage(read)]);
  expect(others).toEqual([]);
  expect(found?.map(Math.round)).toEqual(onPage([200, 300, 394, 320]).map(Math.round));
  expect(unreadAreas(picture, [onPage(read), onPage(name)])).toEqual([]);
});
