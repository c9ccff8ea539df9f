import { expect, test } from 'vitest';
import { cellPlacer } from './bands';

const text = (text: string, x: number, end: number) => ({ text, x, width: end - x });

test('sums that are wider than the amounts above them stand in their columns, though their name is near the first', () => {
  const bands = [
    { x1: 182, x2: 271 },
    { x1: 383, x2: 417 },
    { x1: 464, x2: 498 },
  ];
  const lines = ['Gaz', 'Eau'].flatMap(name => [
    { segments: [text(name, 182, 271), text('6 880,59', 383, 417)] },
    { segments: [text(name, 182, 271), text('4 400,10', 464, 498)] },
  ]);
  const sums = [text('Totaux', 345, 372), text('67 922,61', 383, 422), text('64 856,71', 464, 503)];
  const places = cellPlacer(bands, lines)(sums);
  expect(places.map(({ column }) => column)).toEqual([0, 1, 2]);
});
