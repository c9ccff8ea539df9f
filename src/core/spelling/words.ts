/** A word of a text, by its place there. Positions count in UTF-16 code units. */
export interface WordSpan {
  word: string;
  start: number;
  end: number;
}

const ADDRESS = /\S*(?:@|https?:\/\/|www\.)\S*/gi;
const CANDIDATE = /[\p{L}0-9](?:[\p{L}0-9'’-]*[\p{L}0-9])?/gu;
const ELISION = /^(?:\p{L}{1,2}|qu|jusqu|lorsqu|puisqu|quoiqu)['’](?=.)/iu;

const isCapitals = (word: string) => word === word.toUpperCase() && word !== word.toLowerCase();

/** The words that are worth a look: no addresses, numbers, single letters or words in capitals. */
export function wordsOf(text: string): WordSpan[] {
  const addresses = Array.from(text.matchAll(ADDRESS), ({ index, 0: { length } }) => [index, index + length] as const);
  return Array.from(text.matchAll(CANDIDATE)).flatMap(({ index, 0: candidate }) => {
    if (addresses.some(([start, end]) => index >= start && index < end)) return [];
    if (/[0-9]/.test(candidate) || [...candidate].length < 2 || isCapitals(candidate)) return [];
    const start = index + (ELISION.exec(candidate)?.[0].length ?? 0);
    const word = text.slice(start, index + candidate.length);
    return [...word].length < 2 ? [] : [{ word, start, end: start + word.length }];
  });
}
