/** A word of a text, by its place there. Positions count in UTF-16 code units. */
export interface WordSpan {
  /** With composed accents, and without the soft hyphens that the text may have in it. */
  word: string;
  start: number;
  end: number;
}

/** In a header, "{date}" and the like stand for something else. */
const PLACEHOLDER = /\{[a-z]+\}/g;
const ADDRESS = /@|:\/\/|www\./i;
const CANDIDATE = /[\p{L}0-9](?:[\p{L}\p{M}\xad0-9'’-]*[\p{L}\p{M}0-9])?/gu;
const ELISION = /^(?:(?:\p{L}\p{M}*){1,2}|jusqu|lorsqu|puisqu|quoiqu)['’](?=.)/iu;

const hidden = (run: string) => ' '.repeat(run.length);
const isCapitals = (word: string) => word === word.toUpperCase() && word !== word.toLowerCase();
const plain = (text: string) => text.replaceAll('\xad', '').normalize('NFC');

/** The words that are worth a look: no addresses, numbers, single letters or words in capitals. */
export function wordsOf(text: string): WordSpan[] {
  const shown = text.replace(PLACEHOLDER, hidden);
  const searched = ADDRESS.test(text) ? shown.replace(/\S+/g, run => (ADDRESS.test(run) ? hidden(run) : run)) : shown;
  return Array.from(searched.matchAll(CANDIDATE)).flatMap(({ index, 0: candidate }) => {
    const whole = plain(candidate);
    if (/[0-9]/.test(whole) || [...whole].length < 2 || isCapitals(whole)) return [];
    const start = index + (ELISION.exec(candidate)?.[0].length ?? 0);
    const end = index + candidate.length;
    const word = plain(text.slice(start, end));
    return [...word].length < 2 ? [] : [{ word, start, end }];
  });
}
