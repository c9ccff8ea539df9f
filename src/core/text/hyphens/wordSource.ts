import { readWordList, type WordList } from './wordList';

/** Gives the packed words at once, since text is read without waiting; null when there are none. */
export type WordSource = () => Uint8Array | null;

let source: WordSource | null = null;
let list: WordList | null | undefined;

/** Each process and worker plugs its own, or they would find another text on the same page. It is asked once, when needed. */
export function setWordSource(next: WordSource | null) {
  source = next;
  list = undefined;
}

/** Nothing without a source: parted words are then guessed. */
export function wordList(): WordList | undefined {
  if (list === undefined) {
    list = null;
    try {
      const bytes = source?.();
      if (bytes) list = readWordList(bytes);
    } catch {
      // The page is read all the same, as without a list.
    }
  }
  return list ?? undefined;
}
