import { expect, test } from 'vitest';
import { sheetPlace } from './sheetPlace';

test.each([
  ['its own paper, up to the edge', [8.2677, 11.6929], { left: -50, top: -100, width: 2480, height: 7016 }],
  ['one scanned a little narrower', [8.2, 11.7], { left: -50, top: -100, width: 2480, height: 7016 }],
  ['a smaller one, in its size', [4, 6], { left: 590, top: 1608, width: 1200, height: 3600 }],
  ['a larger one, made smaller', [11.6929, 16.5354], { left: 0, top: 42, width: 2380, height: 6731 }],
] as const)('A4 paper with %s', (_case, size, place) => {
  const paper = { dotsPerInch: [300, 600], whole: [2480, 7016], margin: [50, 100], printable: [2380, 6816] } as const;
  expect(sheetPlace(size, paper)).toEqual(place);
});
