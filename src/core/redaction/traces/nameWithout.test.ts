import { expect, test } from 'vitest';
import { nameWithout } from './nameWithout';

test.each([
  ['Décision 147 Lefèvre-Duchâtel', ['Mme LEFEVRE-DUCHATEL'], 'Décision 147 █████-█████'],
  ['courrier_lefevre', ['Lefèvre'], 'courrier_█████'],
  ['Décision 147', ['Lefèvre'], 'Décision 147'],
])('the name « %s » without %j', (name, removed, expected) => {
  expect(nameWithout(name, removed)).toBe(expected);
});
