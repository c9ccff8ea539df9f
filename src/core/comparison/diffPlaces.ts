import { type Point, type Rect, unionOf } from '../geometry/geometry';
import type { VersionText } from './compareTexts';
import type { DiffPlace } from './difference';
import { asWritten } from './matching/keysOfWords';
import { lineOf, type PageWords, rectOfWord } from './reading/pageWords';
import type { Vocabulary } from './reading/vocabulary';
import type { WordPlace } from './running/runningText';

const MOST_LETTERS = 600;
/** In points. */
const BAR = 1.5;

/** As it reads, cut where it is long. */
export function excerptOf({ pages, text }: VersionText, from: number, to: number, vocabulary: Vocabulary): string {
  let excerpt = '';
  for (let at = from; at < to && excerpt.length <= MOST_LETTERS; at++) {
    const word = pages[text.pages[at] as number]?.texts[text.words[at] as number] as number;
    const written = text.broken.get(at)?.text ?? vocabulary.textOf(word);
    excerpt += `${excerpt && ' '}${asWritten(written)}`;
  }
  return excerpt.length > MOST_LETTERS ? `${excerpt.slice(0, MOST_LETTERS)} …` : excerpt;
}

const partsOf = ({ text }: VersionText, at: number): WordPlace[] => [
  { page: text.pages[at] as number, word: text.words[at] as number },
  ...(text.broken.get(at)?.parts ?? []),
];

/** The lines that the words fill, on each page. */
export function placesOf(version: VersionText, from: number, to: number): DiffPlace[] {
  const places: { page: number; rects: Rect[]; feet?: Point }[] = [];
  let lineBefore = -1;
  for (let at = from; at < to; at++)
    for (const { page, word } of partsOf(version, at)) {
      const words = version.pages[page] as PageWords;
      const line = lineOf(words, word);
      const rect = rectOfWord(words, word);
      const place = places.at(-1);
      if (place?.page !== page) {
        const [, y] = directionAt(words, word);
        places.push({ page, rects: [rect], ...(y && { feet: [y, 0] as const }) });
      } else if (line === lineBefore) place.rects.push(unionOf(place.rects.pop() as Rect, rect));
      else place.rects.push(rect);
      lineBefore = line;
    }
  return places;
}

/** A bar between two words: behind the one before, or where the text begins. */
export function insertionAt(version: VersionText, at: number): DiffPlace[] {
  const before = at > 0 ? partsOf(version, at - 1).at(-1) : undefined;
  const beside = before ?? (at < version.text.keys.length ? partsOf(version, at)[0] : undefined);
  if (!beside) return version.pages.length ? [{ page: 0, rects: [], insertion: true }] : [];
  const words = version.pages[beside.page] as PageWords;
  return [{ page: beside.page, rects: [barBeside(words, beside.word, !before)], insertion: true }];
}

function barBeside(words: PageWords, word: number, isBefore: boolean): Rect {
  const rect = rectOfWord(words, word);
  const [x1, y1, x2, y2] = rect;
  const [x, y] = directionAt(words, word);
  const isAtStart = isBefore === x + y > 0;
  if (x) return isAtStart ? [x1 - BAR, y1, x1, y2] : [x2, y1, x2 + BAR, y2];
  return isAtStart ? [x1, y1 - BAR, x2, y1] : [x1, y2, x2, y2 + BAR];
}

/** On a turned page a text may run upwards or down: its next word tells. */
function directionAt(words: PageWords, word: number): readonly [number, number] {
  const line = lineOf(words, word);
  const isOnLine = (other: number) => other >= 0 && other < words.texts.length && lineOf(words, other) === line;
  const [first, second] = isOnLine(word + 1) ? [word, word + 1] : isOnLine(word - 1) ? [word - 1, word] : [word, word];
  const [from, to] = [rectOfWord(words, first), rectOfWord(words, second)];
  const [dx, dy] = [to[0] + to[2] - from[0] - from[2], to[1] + to[3] - from[1] - from[3]];
  if (Math.abs(dx) >= Math.abs(dy)) return [dx < 0 ? -1 : 1, 0];
  return [0, dy < 0 ? -1 : 1];
}
