import { expect, test } from 'vitest';
import { authorColor } from './authorColor';

test('an author has one colour on all workstations, however his name is written', () => {
  // 96354 modulo 8
  expect(['abc', ' ABC '].map(authorColor)).toEqual(Array(2).fill([0.15, 0.55, 0.2]));
});
