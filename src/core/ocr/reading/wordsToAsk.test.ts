import { expect, test } from 'vitest';
import type { EngineWord } from './engineWord';
import { wordsToAsk } from './wordsToAsk';

/** "mot:90" is a word with its confidence, "mot:9:600x5" one with the size of its box in pixels. */
const read = (...lines: string[]): EngineWord[] =>
  lines.flatMap((words, line) =>
    words.split(' ').map((word): EngineWord => {
      const [text = '', confidence, box = `${20 * text.length}x36`] = word.split(':');
      const [x1 = 0, y1 = 0] = box.split('x').map(Number);
      return { text, confidence: Number(confidence), bbox: { x0: 0, y0: 0, x1, y1 }, line };
    }),
  );

test.each<[string, EngineWord[], string]>([
  ['a word and an amount in a line that was read', read('Total:95 des:96 frais:8 12:30'), 'frais 12'],
  ['a title that stands alone', read('CONVENTION:12', 'entre:95 la:96 commune:95'), 'CONVENTION'],
  [
    'an amount beside a short name, and one that stands alone',
    read('TVA:96 5:25 611,65:25', '33:9 669,91:9'),
    '5 611,65 33 669,91',
  ],
  ['no dots to write on', read('Adresse:95 complète:94 rrrmeeemnrrr:3:1444x4'), ''],
  ['no frame around a field', read('Nom:95 et:95 prénom:95 |:10 […]:3'), ''],
  ['no photograph', read('en:16 eu:10 0m:12', 'fn:24 re:8 a,:1'), ''],
])('the user is asked about %s', (_, words, asked) => {
  expect([...wordsToAsk(words)].map(({ text }) => text).join(' ')).toBe(asked);
});
