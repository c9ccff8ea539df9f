import { expect, test } from 'vitest';
import { applyMatrix, IDENTITY } from '../../geometry/geometry';
import { aliasLayer, lcdText } from './edges';
import { greekFrames, greekText } from './greekText';
import { neighbourMax, parseColor } from './pixels';
import { composeInk, isDarkInk } from './readingColors';

// Pictures of one row.
const greys = (...values: number[]) => Uint8ClampedArray.from(values.flatMap(grey => [grey, grey, grey, 255]));
const blackInk = (...alphas: number[]) => Uint8ClampedArray.from(alphas.flatMap(alpha => [0, 0, 0, alpha]));
const onWhite = (...alphas: number[]) => greys(...alphas.map(alpha => 255 - alpha));
const part = (pixels: Uint8ClampedArray, index: number) => [...pixels.filter((_, at) => at % 4 === index)];

test.each([
  ['#ff0', [255, 255, 0]],
  [' #1A1a1a', [26, 26, 26]],
  ['rgb(0, 128, 255)', [0, 128, 255]],
  ['rgba(0 127.6 300 / 0.5)', [0, 128, 255]],
  ['#ff00', null],
  ['red', null],
])('the colour "%s"', (text, color) => expect(parseColor(text)).toEqual(color));

test('dark ink is dark and grey', () => {
  expect([isDarkInk(60, 60, 70), isDarkInk(0, 0, 128), isDarkInk(128, 128, 128)]).toEqual([true, false, false]);
});

test('the largest value around a point does not come from the other end of a row', () => {
  const values = Uint8Array.from([0, 0, 0, 9, 0, 0, 0, 0, 0, 0, 0, 0]);
  expect([...neighbourMax(values, 4, 3, 1)].join('')).toBe('009900990000');
});

test('ink takes the text colour with its edge, unless something covers it', () => {
  // A letter on black, a gap, and a letter under a grey picture.
  const page = greys(0, 0, 0, 0, 0, 0, 120, 120);
  const changed = composeInk(page, blackInk(255, 102, 0, 0, 0, 0, 255, 102), 8, [255, 255, 0]);
  expect([changed, part(page, 0), part(page, 2)]).toEqual([
    2,
    [255, 102, 0, 0, 0, 0, 120, 120],
    [0, 0, 0, 0, 0, 0, 120, 120],
  ]);
});

test.each([
  ['a letter too thin to be quite black takes the text colour', [102, 240, 102], [153, 15, 153], [255, 255, 255]],
  ['a letter under a nearly black picture stays there', [102, 240, 255], [16, 16, 16], [16, 16, 16]],
])('%s', (_, alphas, shown, expected) => {
  const page = greys(...shown);
  composeInk(page, blackInk(...alphas), 3, [255, 255, 0]);
  expect(part(page, 0)).toEqual(expected);
});

test.each<[string, alphas: number[], page: number[] | null, soft: number[] | null, number[]]>([
  ['an edge goes to one side', [102, 255, 153], null, null, [255, 0, 0]],
  ['a hairline stays', [0, 70, 0], null, null, [255, 0, 255]],
  ['what is covered stays', [255, 255, 0], [0, 200, 255], null, [0, 200, 255]],
  ['a watermark stays', [77, 77, 0], null, [77, 0, 0], [178, 0, 255]],
])('hard edges: %s', (_, alphas, shown, soft, expected) => {
  const page = shown ? greys(...shown) : onWhite(...alphas);
  const out = page.slice();
  aliasLayer(out, page, greys(255, 255, 255), blackInk(...alphas), 3, 1, soft ? blackInk(...soft) : undefined);
  expect(part(out, 0)).toEqual(expected);
});

test('a stroke over the green stripe alone darkens green most, and fringes its neighbours', () => {
  const page = onWhite(0, 85, 0);
  const out = page.slice();
  lcdText(out, page, greys(255, 255, 255), blackInk(0, 85, 0), blackInk(0, 0, 0, 0, 255, 0, 0, 0, 0), 3, 1);
  expect([...out].filter((_, at) => at % 4 < 3)).toEqual([255, 255, 247, 178, 169, 178, 247, 255, 255]);
});

test('only small text is framed, along its own baseline', () => {
  const run = (height: number, width = 20) => ({ transform: [0, height, -height, 0, 50, 10] as const, width, height });
  const frames = greekFrames([run(4), run(6), run(4, 0)], [1.5, 0, 0, 1.5, 0, 0], 9);
  const bar = [
    [49.8, 10],
    [49.8, 30],
    [48, 30],
    [48, 10],
  ] as const;
  expect(frames.map(frame => frame.bar)).toEqual([bar.map(corner => applyMatrix([1.5, 0, 0, 1.5, 0, 0], corner))]);
});

test('small text gives way to a bar of its colour; invisible text gets none', () => {
  const runs = [0, 5].map(x => ({ transform: [1, 0, 0, 1, x, 0] as const, width: 2, height: 1 }));
  const alphas = [200, 100, 0, 0, 0, 0, 0, 0, 0, 255];
  const page = onWhite(...alphas);
  const out = page.slice();
  const bars = greekText(
    out,
    page,
    greys(...alphas.map(() => 255)),
    blackInk(...alphas),
    10,
    1,
    greekFrames(runs, IDENTITY, 6),
  );
  expect([bars.map(bar => bar.color), part(out, 0)]).toEqual([[[0, 0, 0]], [...Array(9).fill(255), 0]]);
});
