import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import type { LabelWord } from './detection/labels';
import { printedChoices } from './printedChoices';

/** Each character is 6 points wide, each "☐" a box. */
function read(...lines: string[]) {
  const boxes: Rect[] = [];
  const words: LabelWord[] = [];
  for (const [row, line] of lines.entries()) {
    for (const { 0: text, index } of line.matchAll(/\S+/g)) {
      const rect: Rect = [6 * index, 100 - 12 * row, 6 * (index + text.length), 110 - 12 * row];
      if (text === '☐') boxes.push(rect);
      else words.push({ text, rect });
    }
  }
  return printedChoices(boxes, words);
}

test.each([
  ['at the right', ['☐ Oui    ☐ Non merci'], ['Oui', 'Non merci']],
  ['at the left', ['Sexe :    M ☐   F ☐'], ['M', 'F']],
  ['at the left of the last, which has text behind it', ['M ☐   F ☐   né le'], ['M', 'F']],
  ['below each other', ['☐ Célibataire', '☐ Marié ou pacsé   Nombre'], ['Célibataire', 'Marié ou pacsé']],
  ['nowhere', ['☐                     ☐'], ['', '']],
])('boxes of one question have their words %s', (_, lines, names) => {
  expect(read(...lines)).toEqual(names);
});
