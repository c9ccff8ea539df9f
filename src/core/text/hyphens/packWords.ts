import { ENDS_WORD, IS_LAST, inBytes, LETTER } from './wordList';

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
