import { expect, test } from 'vitest';
import { DEFAULT_TEXT_STYLE, type TextSpan } from '../textStyle/textStyle';
import { withPresentTexts } from './addedTextItems';

const stretched: TextSpan[] = [{ start: 3, end: 4, style: { charSpacing: 5 } }];

test.each([
  ['a line of which a space is stretched', 'Ces données', stretched],
  ['centred lines, of which the second begins farther right', 'À la charge du\nvendeur', []],
])('a copy has the spaces and the ends of lines: %s', async (_, text, spans) => {
  const style = { ...DEFAULT_TEXT_STYLE, align: 'center' } as const;
  const added = { id: 'a', kind: 'text', rect: [0, 0, 200, 40], rotation: 0, text, style, spans } as const;
  const items = await withPresentTexts([], [added], []);
  expect(items.map(({ str, hasEOL }) => (hasEOL ? `${str}\n` : str)).join('')).toBe(`${text}\n`);
});
