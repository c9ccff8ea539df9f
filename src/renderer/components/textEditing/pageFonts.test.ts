import { expect, test } from 'vitest';
import { facesOf } from './pageFonts';

test('a bold date has its own font, though the text beside it ends in the same year', () => {
  const parts = ['Votre lettre du 2 mars 2026, ', '7 avril 2026', ' au plus tard'];
  const flowText = parts.join('');
  const spans = parts.map((part, index) => {
    const start = flowText.indexOf(part);
    return { start, end: start + part.length, fontKey: index === 1 ? 'bold' : 'plain', joinsLetters: false };
  });
  const drawn = parts.map((str, index) => ({ str, fontName: index === 1 ? 'g_2' : 'g_1' }));
  expect([...facesOf({ flowText, spans }, drawn)]).toEqual([
    ['plain', 'g_1'],
    ['bold', 'g_2'],
  ]);
});
