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

test('a changed text is read in the place of the one before, and what has come to a page above the text below it', async () => {
  const text = (id: string, text: string, y: number) =>
    ({ id, kind: 'text', rect: [20, y, 200, y + 20], rotation: 0, text, style: DEFAULT_TEXT_STYLE }) as const;
  const amount = text('ae-table-a1-0-0', '280,00', 100);
  const inFile = await withPresentTexts([], [text('a', 'Page 1', 0), amount, text('b', 'Total', 60)], []);
  const present = [{ ...amount, text: '1 280,00' }, text('p3-0', 'Suite', 140), text('own', 'Vu', 120)];
  const items = await withPresentTexts(inFile, present, [amount]);
  expect(items.map(({ str }) => str)).toEqual(['Page 1', 'Suite', '1 280,00', 'Total', 'Vu']);
});

test('a justified text from the page before is read above the whole line that follows it, and in the order that is seen', async () => {
  const style = { ...DEFAULT_TEXT_STYLE, size: 10 };
  const text = (id: string, text: string, y: number) => {
    // Each space is stretched by itself.
    const spans = Array.from(text.matchAll(/ /g), ({ index }) => ({
      ...{ start: index, end: index + 1, style: { charSpacing: 3 } },
    }));
    return { id, kind: 'text', rect: [20, y, 300, y + 30], rotation: 0, text, style, spans } as const;
  };
  const inFile = await withPresentTexts([], [text('a', 'Article 8 du code', 60), text('b', 'Fin de la page', 20)], []);
  const present = [text('p3-0', 'au décès du\npremier mourant', 120), text('p2-0', 'Le conjoint survivant', 160)];
  for (const inWords of [false, true]) {
    const items = await withPresentTexts(inFile, present, [], inWords);
    const read = items.map(({ str, hasEOL }) => (hasEOL ? `${str}\n` : `${str.trim()} `)).join('');
    expect(read).toBe('Le conjoint survivant\nau décès du\npremier mourant\nArticle 8 du code\nFin de la page\n');
  }
});
