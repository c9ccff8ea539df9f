import { groupBy } from '../../../shared/groupBy';
import type { EngineWord } from './engineWord';
import { MIN_CONFIDENCE } from './recognizeText';

/** Of a letter, in shares of its height. Dots, frames and lines are read as flat or narrow letters. */
const [NARROWEST, WIDEST] = [0.1, 1.3];
/** With marks around it. Photographs and stains give other heaps of letters. */
const LIKE_A_WORD = /^\p{P}*(?:\p{Lu}?[\p{Ll}'’-]{3,}|[\p{Lu}'’-]{4,})\p{P}*$/u;

/** Of "1 218,46", the end and what may stand before it. */
const [CENTS, THOUSANDS] = [/^\P{L}*\d[.,]\d{2}[^\p{L}\d]*$/u, /^[-−(]?\d{1,3}$/];

/**
 * Of the words that were read too badly for the text, those about which a person is asked: where the rest of the line was
 * read, and what stands alone if it looks like a word or an amount.
 */
export function wordsToAsk(words: readonly EngineWord[]): ReadonlySet<EngineWord> {
  const unsure = words.filter(word => word.confidence < MIN_CONFIDENCE && hasLetters(word));
  const sure = groupBy(
    words.filter(({ confidence }) => confidence >= MIN_CONFIDENCE),
    ({ line }) => line,
  );
  const doubted = groupBy(unsure, ({ line }) => line);
  const length = (words: readonly EngineWord[] = []) => words.reduce((sum, { text }) => sum + text.length, 0);
  const isReadable = ({ line }: EngineWord) => length(sure.get(line)) > length(doubted.get(line));
  const amounts = new Set([...doubted.values()].flatMap(amountsIn));
  return new Set(unsure.filter(word => isReadable(word) || LIKE_A_WORD.test(word.text) || amounts.has(word)));
}

function amountsIn(line: readonly EngineWord[]): EngineWord[] {
  function isAmount(at: number): boolean {
    const text = line[at]?.text ?? '';
    return CENTS.test(text) || (THOUSANDS.test(text) && isAmount(at + 1));
  }
  return line.filter((_, at) => isAmount(at));
}

function hasLetters({ text, bbox }: EngineWord): boolean {
  const width = (bbox.x1 - bbox.x0) / text.length / (bbox.y1 - bbox.y0);
  return /[\p{L}\p{N}]/u.test(text) && width > NARROWEST && width < WIDEST;
}
