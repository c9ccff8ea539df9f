// The text of a whole version as it is read, whatever its lines and pages: a word that is broken between two is whole.
import type { keysOfWords } from '../matching/keysOfWords';
import { endOfLine, type PageWords } from '../reading/pageWords';
import type { Vocabulary } from '../reading/vocabulary';
import type { PageNotes } from './findNotes';

export interface WordPlace {
  page: number;
  word: number;
}

export interface RunningText {
  /** Equal numbers for equal words. */
  keys: Int32Array;
  pages: Int32Array;
  words: Int32Array;
  /** 1 for the first word of a line or a sentence: a change rather begins there. */
  starts?: Uint8Array;
  /** Of broken words, by their rank: where their further parts are, and what they are as a whole. */
  broken: ReadonlyMap<number, { text: string; parts: readonly WordPlace[] }>;
}

type Keys = ReturnType<typeof keysOfWords>;

/** The lines of a page that belong to a text, in their order. */
export type LinesOfText = (page: number) => readonly number[];

function* linesIn(pages: readonly PageWords[], linesOf: LinesOfText) {
  for (const [page, words] of pages.entries())
    for (const line of linesOf(page))
      yield {
        page,
        words,
        from: words.lines[line] as number,
        to: endOfLine(words, line),
        height: words.heights[line] as number,
      };
}

/** Marks the keys of all words as they are written: they tell what a broken one is as a whole. */
export function markWhole(pages: readonly PageWords[], keys: Keys, whole: Uint8Array) {
  for (const { texts } of pages) for (const word of texts) whole[keys.ofWord(word)] = 1;
}

export interface Writing {
  words: Vocabulary;
  keys: Keys;
  keyTexts: Vocabulary;
  whole: Uint8Array;
}

export function runningText(
  pages: readonly PageWords[],
  linesOf: LinesOfText,
  { words: vocabulary, keys, keyTexts, whole }: Writing,
  notes: readonly PageNotes[],
): RunningText {
  const most = pages.reduce((sum, { texts }) => sum + texts.length, 0);
  const text = { keys: new Int32Array(most), pages: new Int32Array(most), words: new Int32Array(most) };
  const { keys: ownKeys, pages: ownPages, words: ownWords } = text;
  const starts = new Uint8Array(most);
  const broken = new Map<number, { text: string; parts: WordPlace[] }>();
  let count = 0;
  let before: { page: number; height: number } | undefined;

  for (const { page, words, from, to, height } of linesIn(pages, linesOf)) {
    const countAs = notes[page]?.countAs;
    let word = countAs?.get(from) === '' ? from + 1 : from;
    if (word === to) continue;
    let isBroken = false;
    // What stands beside the last line is another cell of a table.
    if (before && count && (before.page !== page || Math.abs(before.height - height) > 0.004)) {
      const last = count - 1;
      const start = broken.get(last)?.text ?? vocabulary.textOf(textAt(pages, text, last));
      const next = vocabulary.textOf(words.texts[word] as number);
      const joined = joinBroken(start, next, candidate => {
        const key = keyTexts.find(keys.normalize(candidate));
        return key !== undefined && whole[key] === 1;
      });
      if (joined) {
        const parts = broken.get(last)?.parts ?? [];
        parts.push({ page, word });
        broken.set(last, { text: joined, parts });
        text.keys[last] = keyTexts.idOf(keys.normalize(joined));
        word++;
        isBroken = true;
      }
    }
    const { texts } = words;
    if (!isBroken) starts[count] = 1;
    for (; word < to; word++, count++) {
      const other = countAs?.get(word);
      ownKeys[count] = other ? keyTexts.idOf(keys.normalize(other)) : keys.ofWord(texts[word] as number);
      ownPages[count] = page;
      ownWords[count] = word;
      if (ENDS_SENTENCE.has(vocabulary.textOf(texts[word] as number).slice(-1))) starts[count + 1] = 1;
    }
    before = { page, height };
  }
  return {
    keys: text.keys.subarray(0, count),
    pages: text.pages.subarray(0, count),
    words: text.words.subarray(0, count),
    starts: starts.subarray(0, count),
    broken,
  };
}

const textAt = (pages: readonly PageWords[], text: Pick<RunningText, 'pages' | 'words'>, at: number) =>
  pages[text.pages[at] as number]?.texts[text.words[at] as number] as number;

const ENDS_SENTENCE = new Set('.!?…:;');

/** Most lines end with a word: their ends need no closer look. */
const isSign = (letter: string) =>
  letter < '0' ||
  (letter > '9' && letter < 'A') ||
  '\\_~\u00ad'.includes(letter) ||
  (letter >= '\u2010' && letter <= '\u2014');

const HYPHENATED = /\p{L}\u00ad?[-\u2010\u00ad]$/u;
/** Some programs write both a soft hyphen, where the word may be broken, and the hyphen. */
const SOFT = /\u00ad[-\u2010]?$/;
/** Lines are also broken at such signs, as in addresses of the web. */
const [SIGN_BEFORE, SIGN_AFTER] = [/[-\u2010-\u2014/\\_=&?.#%@+~:]$/, /^[-\u2010-\u2014/\\_=&?.#%@+~]/];

/** The whole of a word of which one line has the first part, and the next line the other; nothing if they are two words. */
function joinBroken(start: string, next: string, isWord: (text: string) => boolean): string | undefined {
  if (!isSign(start.at(-1) ?? '') && !isSign(next.charAt(0))) return undefined;
  const isHyphenated =
    HYPHENATED.test(start) && (/^\p{Ll}/u.test(next) || (/\p{Lu}{2}.$/u.test(start) && /^\p{Lu}{2}/u.test(next)));
  const short = start.slice(0, -1) + next;
  if (isHyphenated && (SOFT.test(start) || isWord(short))) return short;
  if ((SIGN_BEFORE.test(start) || SIGN_AFTER.test(next)) && isWord(start + next)) return start + next;
  return isHyphenated ? short : undefined;
}
