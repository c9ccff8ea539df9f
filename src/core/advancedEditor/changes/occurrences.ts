/** What is looked for in texts, letter for letter. */
export interface SoughtText {
  text: string;
  matchCase: boolean;
}

export type Span = readonly [start: number, end: number];

/** What one key stands for, and letters that a file may have as one sign. */
const ALSO: Readonly<Record<string, string>> = {
  ' ': '[^\\S\\n]',
  "'": "['’]",
  ff: '(?:ff|ﬀ)',
  fi: '(?:fi|ﬁ)',
  fl: '(?:fl|ﬂ)',
  ffi: '(?:ffi|ﬀi|fﬁ|ﬃ)',
  ffl: '(?:ffl|ﬀl|fﬂ|ﬄ)',
};

/** Gives the places of a text in others, from the left and without overlaps. With another accent, a letter is another one. */
export function occurrencesOf({ text, matchCase }: SoughtText): (searched: string) => Span[] {
  if (!text) return () => [];
  const parts = text.normalize('NFC').match(matchCase ? /ff[il]|f[fil]|./gsu : /ff[il]|f[fil]|./gisu) ?? [];
  const source = parts.map(part => ALSO[part.toLowerCase()] ?? part.replace(/[\\^$.*+?()[\]{}|/]/, '\\$&')).join('');
  const pattern = new RegExp(`${source}(?!\\p{M})`, matchCase ? 'gu' : 'giu');
  return searched => Array.from(searched.matchAll(pattern), ({ 0: found, index }) => [index, index + found.length]);
}
