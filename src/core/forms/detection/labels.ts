// What a place to fill in is called: by the words that a form prints beside it.
import type { Rect } from '../../document/geometry';

export interface LabelWord {
  text: string;
  rect: Rect;
}

const LONGEST = 40;
const MOST_WORDS = 5;
/** Least height of a line, in points. */
const LEAST_HEIGHT = 6;

const withoutEnd = (text: string) => text.replace(/[_.…:\s]+$/u, '');
const withoutBeginning = (text: string) => text.replace(/^[^\p{L}\p{N}]+/u, '');

/** Of the text before a place on its line. */
export const labelOf = (text: string) =>
  withoutBeginning(withoutEnd(text).trim().split(/\s+/).slice(-4).join(' ')).slice(0, LONGEST).trim();

const textOf = (words: readonly LabelWord[]) => words.map(({ text }) => text).join(' ');
const firstWords = (text: string) => text.split(/\s+/).slice(0, MOST_WORDS).join(' ').slice(0, LONGEST).trim();

const cleaned = (words: readonly LabelWord[]) =>
  withoutBeginning(withoutEnd(textOf(words)))
    .trim()
    .split(/\s+/)
    .slice(-MOST_WORDS)
    .join(' ')
    .slice(0, LONGEST)
    .trim();

const byLeft = (a: LabelWord, b: LabelWord) => a.rect[0] - b.rect[0];
const middleOf = ([, y1, , y2]: Rect) => (y1 + y2) / 2;

/** Those that follow each other without a larger gap. */
function untilGap(words: readonly LabelWord[], gapTo: (word: LabelWord, last: LabelWord | undefined) => number, most: number) {
  const end = words.findIndex((word, index) => gapTo(word, words[index - 1]) > most);
  return end < 0 ? words : words.slice(0, end);
}

/** From the words on its line, or else below it, or above. */
export function labelFor(field: Rect, words: readonly LabelWord[]): string {
  const [left, bottom, right, top] = field;
  const height = Math.max(LEAST_HEIGHT, top - bottom);
  const before = words
    .filter(({ rect }) => rect[2] <= left + 2 && rect[2] > left - 220)
    .filter(({ rect }) => Math.abs(middleOf(rect) - middleOf(field)) < 0.8 * height)
    .sort((a, b) => b.rect[2] - a.rect[2]);
  const onLine = cleaned(untilGap(before, (word, last) => (last ? last.rect[0] - word.rect[2] : 0), 25).toReversed());
  if (onLine) return onLine;

  const overlapping = words.filter(({ rect }) => rect[0] < right && rect[2] > left).sort(byLeft);
  const below = overlapping.filter(({ rect }) => rect[3] <= bottom + 1 && rect[3] > bottom - 14);
  if (below.length) return cleaned(below);
  return cleaned(overlapping.filter(({ rect }) => rect[1] >= top - 1 && rect[1] < top + 14));
}

/** What stands just right of a box or a button. */
export function labelRight(box: Rect, words: readonly LabelWord[]): string {
  const height = Math.max(LEAST_HEIGHT, box[3] - box[1]);
  const after = words
    .filter(({ rect }) => rect[0] >= box[2] - 1 && rect[0] < box[2] + 140)
    .filter(({ rect }) => Math.abs(middleOf(rect) - middleOf(box)) < height)
    .sort(byLeft);
  const near = untilGap(after, (word, last) => word.rect[0] - (last?.rect ?? box)[2], 20);
  return firstWords(withoutEnd(textOf(near)).trim());
}

/** What is printed in a part of the page, line by line. */
export function labelIn(area: Rect, words: readonly LabelWord[]): string {
  const inside = words.filter(({ rect }) => {
    const [x, y] = [(rect[0] + rect[2]) / 2, middleOf(rect)];
    return x > area[0] && x < area[2] && y > area[1] && y < area[3];
  });
  const height = (word: LabelWord) => word.rect[3] - word.rect[1];
  const isAbove = (a: LabelWord, b: LabelWord) =>
    middleOf(a.rect) - middleOf(b.rect) > Math.min(height(a), height(b)) / 2;
  const inOrder = inside.sort((a, b) => (isAbove(a, b) ? -1 : isAbove(b, a) ? 1 : byLeft(a, b)));
  return firstWords(withoutBeginning(withoutEnd(textOf(inOrder))));
}
