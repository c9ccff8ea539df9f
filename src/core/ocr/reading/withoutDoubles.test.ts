import { expect, test } from 'vitest';
import { withoutDoubles } from './withoutDoubles';

test.each([
  ['tel.:03', ['Tél', '03'], 'Tél 03'],
  ['122,00', ['122', '00'], '122,00'],
  ['12 3', ['12'], '12 3 12'],
])('“%s” that was hardly read, and then as %j, says “%s”', (text, parts, expected) => {
  const box = (x0: number, x1: number) => ({ x0, x1, y0: 100, y1: 130 });
  const words = [
    { text, confidence: 27, bbox: box(300, 500), line: 0 },
    ...parts.map((text, at) => ({ text, confidence: 95, bbox: box(300 + 120 * at, 380 + 120 * at), line: 0 })),
  ];
  const read = withoutDoubles([{ baseline: box(300, 500), words }]);
  expect(read.flatMap(({ words }) => words.map(({ text }) => text)).join(' ')).toBe(expected);
});
