import { parseJson } from '../../../shared/json';
import type { Off } from '../../../shared/signal';

// The storage that all pages of the program share. It may be full, switched off or damaged: settings then fall back
// to their defaults, and last as long as the page.

export function readStored(key: string): string | undefined {
  try {
    return localStorage.getItem(key) ?? undefined;
  } catch {
    return undefined;
  }
}

export const readStoredJson = (key: string) => parseJson(readStored(key));

/** Answers whether it is kept. */
export function writeStored(key: string, text: string) {
  try {
    localStorage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

export function removeStored(key: string) {
  try {
    localStorage.removeItem(key);
  } catch {
    // See above.
  }
}

/** Hears when another tab has changed the value, or removed all of them. */
export function onStored(key: string, heard: () => void): Off {
  const hear = (event: StorageEvent) => (event.key ?? key) === key && heard();
  addEventListener('storage', hear);
  return () => removeEventListener('storage', hear);
}

export const writeStoredJson = (key: string, value: unknown) => writeStored(key, JSON.stringify(value));

/** A choice by its word; the first one while none that is known is stored. */
export const storedWord = <Word extends string>(key: string, words: readonly [Word, ...Word[]]) => ({
  load: () => words.find(word => word === readStored(key)) ?? words[0],
  save: (word: Word) => writeStored(key, word),
});
