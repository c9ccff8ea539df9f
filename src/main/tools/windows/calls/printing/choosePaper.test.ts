import { expect, test } from 'vitest';
import { choosePaper } from './choosePaper';

const OFFICE = {
  listed: [
    { id: 10, size: [2100, 2970] },
    { id: 9, size: [2100, 2970] },
    { id: 61, size: [2100, 1480] },
  ],
  usual: 0,
  largest: [2160, 3560],
} as const;
const ROLL = { listed: [{ id: 8, size: [2970, 4200] }], usual: 8, largest: [9140, 32767] } as const;

test.each([
  ['its own paper', [2100, 2970], OFFICE, { paper: 9, orientation: 1 }],
  ['that of the user’s settings', [2970, 2100], { ...OFFICE, usual: 10 }, { paper: 10, orientation: 2 }],
  ['one that lies across', [1480, 2100], OFFICE, { paper: 61, orientation: 2 }],
  ['the usual one for a slide, and waits for no other', [2540, 1905], OFFICE, { orientation: 2 }],
  ['the usual one for what is too large', [2970, 4200], OFFICE, { orientation: 1 }],
  ['a piece of its roll', [11890, 8410], ROLL, { width: 8410, length: 11890, orientation: 2 }],
] as const)('a printer takes %s', (_case, sheet, papers, chosen) => {
  expect(choosePaper(sheet, papers)).toEqual(chosen);
});
