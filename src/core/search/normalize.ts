// The form in which a query and a text are compared.

export interface SearchOptions {
  caseSensitive?: boolean;
  /** Only false counts. */
  ignoreAccents?: boolean;
  wholeWord?: boolean;
  /** A letter may be wrong, missing or too many; two in a long word. */
  fuzzy?: boolean;
  /** The French words of the same family. */
  stem?: boolean;
  /** A double name is also found with a hyphen, a space or both, whatever else is chosen: who redacts must miss none. */
  asTyped?: boolean;
}

/** Keyboards lack many of these letters. */
const TYPED = new Map(
  'œ oe æ ae ß ss ø o ł l đ d ð d þ th ı i Œ OE Æ AE ẞ SS Ø O Ł L Đ D Ð D Þ TH'
    .match(/\S+ \S+/g)
    ?.map(pair => pair.split(' ') as [string, string]),
);

const unify = (text: string) => text.replace(/[’‘ʼ′`´]/g, "'").replace(/[‐‑‒–—−]/g, '-');

/** A character as it is compared: none, one or several, since "ﬁ" gives two. */
export function normalizeChar(written: string, { caseSensitive, ignoreAccents, asTyped }: SearchOptions = {}) {
  const character = ((asTyped || ignoreAccents !== false) && TYPED.get(written)) || written;
  // Unseen, such as where a word may be broken.
  if (/\p{Cf}/u.test(character)) return '';
  // Some fonts say nothing of a space that they lack.
  if (/[\s\0\u0085]/.test(character)) return ' ';
  if (asTyped && unify(character) === '-') return ' ';
  // Before it too: "´" would become a space with an accent.
  const parts = unify(unify(character).normalize('NFKD'));
  const letters = ignoreAccents === false ? parts.normalize('NFC') : parts.replace(/\p{M}/gu, '');
  return caseSensitive ? letters : letters.toLowerCase();
}

const known = new Map<string, (string | undefined)[]>();
/** A list with gaps would be a table to the engine, and ten times as slow. */
const MOST_KNOWN = 0x10000;

/** `normalizeChar` by the code point, for the millions of a long document. */
export function normalizer(options: SearchOptions) {
  const key = `${!!options.caseSensitive} ${options.ignoreAccents === false} ${!!options.asTyped}`;
  const forms = known.get(key) ?? Array<string | undefined>(MOST_KNOWN).fill(undefined);
  known.set(key, forms);
  const formOf = (code: number) => normalizeChar(String.fromCodePoint(code), options);
  return (code: number) => {
    if (code >= MOST_KNOWN) return formOf(code);
    forms[code] ??= formOf(code);
    return forms[code] as string;
  };
}

/** For comparing words that were redacted with what is left. */
export const typedForm = (text: string) => normalizeQuery(text, { asTyped: true });

export const normalizeQuery = (query: string, options?: SearchOptions) =>
  Array.from(query.normalize('NFC'), character => normalizeChar(character, options))
    .join('')
    .replace(/ +/g, ' ')
    .trim();
