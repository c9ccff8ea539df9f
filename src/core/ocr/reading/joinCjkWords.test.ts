import { expect, test } from 'vitest';
import { joinCjkWords } from './joinCjkWords';

test('pieces of a Japanese line are joined, across the sign of long vowels too', () => {
  const word = (text: string, x0: number, line = 0, confidence = 85) => ({
    text,
    confidence,
    line,
    bbox: { x0, y0: x0, x1: x0 + 10, y1: 20 },
  });
  const words = [
    word('サー', 0),
    word('バー', 10, 0, 45),
    word('A', 20),
    word('都', 30),
    word('庁', 0, 1),
    word('舎', 10, 1, 39),
  ];
  const joined = joinCjkWords(words, 40);
  expect(joined.map(({ text }) => text)).toEqual(['サーバー', 'A', '都', '庁', '舎']);
  expect(joined[0]).toMatchObject({ confidence: 45, bbox: { x0: 0, y0: 0, x1: 20, y1: 20 } });
});
