// The words of the program's dictionaries, packed into one small file: spelled out with all their endings they are 1.5
// million. They form a graph of letters, in which words that end alike share their ends.

/** Where the build puts them, among the files of the pages. */
export const WORDS_FILE = 'orthographe/mots.bin';

/** Of each entry: its letter, whether it is the last one after that before it, whether a word ends there, what follows. */
const [LETTER, IS_LAST, ENDS_WORD, NEXT] = [24, 1 << 23, 1 << 22, (1 << 22) - 1] as const;

/** Letters beyond Latin-1 that French has, by the byte that they take. */
const MORE_LETTERS: ReadonlyMap<string, string> = new Map([
  ['Œ', '\x8c'],
  ['œ', '\x9c'],
  ['Ÿ', '\x9f'],
]);

/** With one byte for each letter; nothing for a word that has others. */
function inBytes(word: string): string | undefined {
  const letters = word.replace(/[ŒœŸ]/g, letter => MORE_LETTERS.get(letter) ?? letter);
  return /^[\0-\xff]+$/.test(letters) ? letters : undefined;
}

export interface WordList {
  /** As a text has it: a sentence may begin with it. */
  has(word: string): boolean;
}

/** Null when the file isn't whole: a search would never end there. */
export function readWordList(bytes: Uint8Array): WordList | null {
  // Of a copy: the bytes may lie anywhere in a larger buffer.
  const entries = new Uint32Array(new Uint8Array(bytes).buffer, 0, bytes.length >> 2);
  const isWhole = bytes.length % 4 === 0 && ((entries.at(-1) ?? 0) & IS_LAST) !== 0;
  // The letters with which words begin are the last ones.
  if (!isWhole || (entries[0] as number) >= entries.length) return null;

  function isListed(word: string) {
    const letters = inBytes(word) ?? '';
    let at = entries[0] as number;
    let isWord = false;
    for (let index = 0; index < letters.length; index++) {
      const letter = letters.charCodeAt(index);
      if (!at) return false;
      while ((entries[at] as number) >>> LETTER !== letter) if ((entries[at++] as number) & IS_LAST) return false;
      const entry = entries[at] as number;
      isWord = (entry & ENDS_WORD) !== 0;
      at = entry & NEXT;
    }
    return isWord;
  }

  return { has: word => isListed(word) || isListed(word.charAt(0).toLowerCase() + word.slice(1)) };
}

/** Makes the file that `readWordList` reads. */
export function packWords(words: Iterable<string>): Uint8Array {
  const sorted = Array.from(new Set(words), word => inBytes(word) ?? '')
    .filter(Boolean)
    .sort();
  /** The first one tells where the graph begins, and none leads back to it. */
  const entries = [0];
  const known = new Map<string, number>();

  /** What follows the letters that these words have in common; 0 for nothing. */
  function follow(from: number, to: number, depth: number): number {
    const own: number[] = [];
    for (let at = from; at < to; ) {
      const word = sorted[at] as string;
      const letter = word.charCodeAt(depth);
      let end = at + 1;
      while (end < to && sorted[end]?.charCodeAt(depth) === letter) end++;
      const isWord = word.length === depth + 1;
      own.push(letter * 2 ** LETTER + (isWord ? ENDS_WORD : 0) + follow(at + Number(isWord), end, depth + 1));
      at = end;
    }
    if (!own.length) return 0;
    own[own.length - 1] = (own.at(-1) as number) + IS_LAST;
    const key = own.join();
    const place = known.get(key) ?? entries.length;
    if (place === entries.length) entries.push(...own);
    known.set(key, place);
    return place;
  }

  entries[0] = follow(0, sorted.length, 0);
  return new Uint8Array(Uint32Array.from(entries).buffer);
}
