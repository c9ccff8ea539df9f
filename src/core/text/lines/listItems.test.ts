import { expect, test } from 'vitest';
import { markOf } from './listItems';

test.each([
  ['4.1 Le prix', '4.1 '],
  ['12.3.1  Le solde', '12.3.1  '],
  ['a) au rez-de-chaussée', 'a) '],
  ['348.500 euros', ''],
  ['2026 fut sec', ''],
  ['2026. Le maire', ''],
])('%j begins with the mark %j', (text, mark) => {
  expect(markOf(text)).toBe(mark);
});
