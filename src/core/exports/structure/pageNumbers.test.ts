import { expect, test } from 'vitest';
import { numberedText } from './pageNumbers';

test.each([
  [['Rapport 2023 - page 4 sur 12', 'Rapport 2023 - page 5 sur 12'], 12, 'Rapport 2023 - page <page> sur <pages>', 4],
  [['Page 1 sur 2', 'Page 2 sur 2'], 2, 'Page <page> sur <pages>', 1],
  // An extract of a longer document.
  [['7 / 12', '8 / 12', '9 / 12'], 3, '<page> / 12', 7],
  [['12 mars 2023', '12 mars 2023'], 12, '12 mars 2023', undefined],
  [['Pièce 000007', 'Pièce 000008'], 2, 'Pièce 000007', undefined],
  // One page was taken from elsewhere.
  [['- 1 -', '- 2 -', '- 9 -', '- 4 -'], 4, '- <page> -', 1],
])('%j on %i pages is %j', (texts, pageCount, expected, firstPage) => {
  const found = numberedText(
    texts.map((text, page) => ({ page, text })),
    pageCount,
  );
  const text = found.parts.map(part => (typeof part === 'string' ? part : `<${part.field}>`)).join('');
  expect([text, found.firstPage]).toEqual([expected, firstPage]);
});
