import { isMiddleIn, surround } from '../picture/pixelBox';
import type { EngineWord } from './engineWord';
import { MIN_CONFIDENCE, sureWords, wordsOf } from './recognizeText';
import type { EngineLine } from './tesseract';

/** Of its width. */
const MOST_OF_WORD = 0.8;
const AMOUNT = /\d[.,]\d/;

/** What was read once more, in parts or with its neighbour, is there once. */
export function withoutDoubles(lines: readonly EngineLine[]): readonly EngineLine[] {
  const words = wordsOf(lines);
  const doubles = new Set(words.filter(word => isReadTwice(word, words)));
  return doubles.size ? lines.map(line => ({ ...line, words: line.words.filter(word => !doubles.has(word)) })) : lines;
}

/** Whether other words say it too: it is a part of one, or several that ran together. */
function isReadTwice(word: EngineWord, words: readonly EngineWord[]): boolean {
  const { text, confidence, bbox } = word;
  const width = bbox.x1 - bbox.x0;
  const isPart = (other: EngineWord) =>
    isMiddleIn(bbox, other.bbox) &&
    other.bbox.x1 - other.bbox.x0 > width &&
    (other.confidence < MIN_CONFIDENCE ? AMOUNT.test(other.text) && /^\d+$/.test(text) : other.text.startsWith(text));
  if (words.some(isPart)) return true;
  if (confidence >= MIN_CONFIDENCE) return false;
  const inside = sureWords(words).filter(other => other !== word && isMiddleIn(other.bbox, bbox));
  // "122" and "00" are not yet "122,00".
  const isWhole = !AMOUNT.test(text) || inside.some(other => AMOUNT.test(other.text));
  if (!inside.length || !isWhole) return false;
  const { x0, x1 } = surround(inside.map(({ bbox }) => bbox));
  return x1 - x0 > MOST_OF_WORD * width;
}
