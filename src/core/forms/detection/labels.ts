// What a place to fill in is called: by the words that a form prints beside it.
import type { Rect } from '../../geometry/geometry';

export interface LabelWord {
  text: string;
  rect: Rect;
}

const LONGEST = 40;
const MOST_WORDS = 5;
/** Of a place, in points: one beside a thin line is as high as a letter. */
const LEAST_HEIGHT = 6;
/** One writes several lines there, and its label stands above it like a paragraph of its own. */
const LARGE = 40;
const [NEXT_LINE, NEXT_PARAGRAPH] = [14, 26];

const withoutEnd = (text: string) => text.replace(/[_.…:\s]+$/u, '');
const withoutBeginning = (text: string) => text.replace(/^[^\p{L}\p{N}]+/u, '');
const shortened = (words: readonly string[]) => words.join(' ').slice(0, LONGEST).trim();

/** Of the text before a place on its line. */
export const labelBefore = (text: string) =>
  withoutBeginning(shortened(withoutEnd(text).trim().split(/\s+/).slice(-4)));

/** Of the text behind a box: sentences to choose from begin otherwise, and may end alike. */
export const labelAfter = (text: string) =>
  withoutBeginning(shortened(withoutEnd(text).trim().split(/\s+/).slice(0, MOST_WORDS)));

/** What goes on on the next line after its hyphen is one word. */
const textOf = (words: readonly LabelWord[]) =>
  withoutEnd(words.flatMap(({ text }) => (text === ':' ? [] : text)).join(' '))
    .replace(/(?<=\p{L}-) (?=\p{Ll})/gu, '')
    .trim();
const lastWords = (words: readonly LabelWord[]) =>
  shortened(withoutBeginning(textOf(words)).split(/\s+/).slice(-MOST_WORDS));
/** An explanation in brackets is left out where it is too long. */
const firstWords = (words: readonly LabelWord[]) =>
  shortened(withoutBeginning(textOf(words)).split(/\s+/).slice(0, MOST_WORDS)).replace(/(?<=.)\s*\([^)]*$/u, '');

const middleOf = ([, y1, , y2]: Rect) => (y1 + y2) / 2;
const byLeft = (a: LabelWord, b: LabelWord) => a.rect[0] - b.rect[0];

/** From the top; each from left to right. */
function linesOf(words: readonly LabelWord[]): LabelWord[][] {
  const lines: LabelWord[][] = [];
  for (const word of words.toSorted((a, b) => middleOf(b.rect) - middleOf(a.rect))) {
    const [first] = lines.at(-1) ?? [];
    const isSame = first && middleOf(first.rect) - middleOf(word.rect) < (first.rect[3] - first.rect[1]) / 2;
    if (isSame) lines.at(-1)?.push(word);
    else lines.push([word]);
  }
  return lines.map(line => line.sort(byLeft));
}

/** Of several lines beside a place, the one at its height. */
const lineAt = (rect: Rect, words: readonly LabelWord[]) =>
  linesOf(words).reduce<LabelWord[]>((best, line) => {
    const away = ([word]: LabelWord[]) => (word ? Math.abs(middleOf(word.rect) - middleOf(rect)) : Infinity);
    return away(line) < away(best) ? line : best;
  }, []);

/** Where a label of two lines begins: "Nom et prénom", above "du demandeur". */
function lineAbove([first]: readonly LabelWord[], words: readonly LabelWord[]): LabelWord[] {
  if (!first || !/^\p{Ll}/u.test(first.text)) return [];
  const [left, bottom, , top] = first.rect;
  const height = top - bottom;
  const above = words.filter(({ rect }) => rect[0] > left - 2 && middleOf(rect) > top && rect[1] < top + 0.8 * height);
  const line = lineAt([left, top, left, top + height], above);
  if (Math.abs((line[0]?.rect[0] ?? Infinity) - left) > 2 || line.some(({ text }) => text.endsWith(':'))) return [];
  const gap = line.findIndex(({ rect }, index) => rect[0] - (line[index - 1]?.rect[2] ?? rect[0]) > 25);
  const begun = gap < 0 ? line : line.slice(0, gap);
  // More words are a paragraph.
  return /^\p{Lu}/u.test(begun[0]?.text ?? '') && begun.length < MOST_WORDS ? begun : [];
}

/** From the words on its line, or else below it, or above: first above where a colon leads to the field. */
export function labelFor(field: Rect, words: readonly LabelWord[]): string {
  const [left, bottom, right, top] = field;
  const height = Math.max(LEAST_HEIGHT, top - bottom);
  const isBefore = ({ rect }: LabelWord) =>
    rect[2] <= left + 2 && rect[2] > left - 220 && Math.abs(middleOf(rect) - middleOf(field)) < 0.8 * height;
  const before = lineAt(field, words.filter(isBefore));
  const gap = before.findLastIndex(({ rect }, index) => (before[index + 1]?.rect[0] ?? rect[2]) - rect[2] > 25);
  const line = before.slice(gap + 1);
  const begun = lineAbove(line, words);
  const onLine = begun.length ? firstWords([...begun, ...line]) : lastWords(line);
  if (onLine) return onLine;

  const overlapping = words.filter(({ rect }) => rect[0] < right && rect[2] > left);
  const highest = top + (height > LARGE ? NEXT_PARAGRAPH : NEXT_LINE);
  const above = linesOf(overlapping.filter(({ rect }) => rect[1] >= top - 1 && rect[1] < highest)).at(-1) ?? [];
  const below = overlapping.filter(({ rect }) => rect[3] <= bottom + 1 && rect[3] > bottom - NEXT_LINE).sort(byLeft);
  // Below a large box the next question begins.
  const isAbove = above.length > 0 && (height > LARGE || above.at(-1)?.text.endsWith(':'));
  return lastWords(below.length && !isAbove ? below : above);
}

/** What stands just right of a box or a button. */
export function labelRight(box: Rect, words: readonly LabelWord[]): string {
  const height = Math.max(LEAST_HEIGHT, box[3] - box[1]);
  const isAfter = ({ rect }: LabelWord) =>
    rect[0] >= box[2] - 1 && rect[0] < box[2] + 140 && Math.abs(middleOf(rect) - middleOf(box)) < height;
  const after = lineAt(box, words.filter(isAfter));
  const gap = after.findIndex(({ rect }, index) => rect[0] - (after[index - 1]?.rect ?? box)[2] > 20);
  return firstWords(gap < 0 ? after : after.slice(0, gap));
}

/** What is printed in a part of the page. */
export const labelIn = ([x1, y1, x2, y2]: Rect, words: readonly LabelWord[]): string =>
  firstWords(
    linesOf(
      words.filter(({ rect }) => {
        const [x, y] = [(rect[0] + rect[2]) / 2, middleOf(rect)];
        return x > x1 && x < x2 && y > y1 && y < y2;
      }),
    ).flat(),
  );
