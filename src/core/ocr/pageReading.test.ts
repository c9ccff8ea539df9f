import { expect, test } from 'vitest';
import { pagesFromSource } from '../document/pageRef';
import type { OcrWord } from '../text/ocrWord';
import { withUnsureFigures } from './pageReading';

test('an amount that was hardly or doubtfully read is in a file that nobody checks, and marked; other pages stay as they are', () => {
  const word = (text: string, reading?: string): OcrWord => ({ text, ...(reading && { reading }), rect: [0, 0, 9, 9] });
  const doubtful = (text: string): OcrWord => ({ ...word(text), confidence: 52 });
  const [first, second] = pagesFromSource('a', 2);
  if (!first || !second) throw new Error('no pages');
  const page = {
    ...first,
    ocrWords: [
      ...[word('Solde'), word('', '965,19'), word('', 'lje')],
      ...['67,39', '1.067,39', 'FA0045', '03.11.2026', '03.88.22.33.44'].map(doubtful),
    ],
  };
  const [changed, other] = withUnsureFigures([page, second]);
  const texts = changed?.ocrWords.flatMap(({ text }) => text || []).join(' ');
  expect(texts).toBe('Solde ~965,19 ~67,39 ~1.067,39 FA0045 03.11.2026 03.88.22.33.44');
  expect(other).toBe(second);
});

test('what was read as letters is marked where it stands alone in a row with figures', () => {
  const word = (x: number, text: string, reading?: string): OcrWord => ({
    text,
    ...(reading && { reading }),
    rect: [x, 100, x + 20, 108],
  });
  const row = [word(50, 'Câble'), word(150, '', 'Tu'), word(200, '12,07'), word(223, '', 'ej')];
  const [page] = pagesFromSource('a', 1);
  if (!page) throw new Error('no page');
  const [changed] = withUnsureFigures([{ ...page, ocrWords: row }]);
  expect(changed?.ocrWords.map(({ text }) => text)).toEqual(['Câble', '~Tu', '12,07', '']);
});
