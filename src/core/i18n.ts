import { withoutTurns } from '../shared/plainName';

/** The interface languages, each with the tag that formats its dates and numbers. */
export const LOCALES = { fr: 'fr-FR', en: 'en-GB', de: 'de-DE', es: 'es-ES' } as const;
export type LanguageCode = keyof typeof LOCALES;

/** What a file, a page or a storage gives as language; null when it is none of ours. */
export const readLanguage = (code: unknown): LanguageCode | null =>
  typeof code === 'string' && Object.hasOwn(LOCALES, code) ? (code as LanguageCode) : null;

/** Values for the {placeholders} of a text, by their names. */
export type TextValues = Readonly<Record<string, unknown>>;
export type Translate = (french: string, values?: TextValues) => string;

/**
 * Fills {name} in one pass: inserted values are not searched again, and a name without a value stays as written. A value,
 * such as a name from a document, can't turn around what is read of it.
 */
export function fill(text: string, values?: TextValues): string {
  if (!values) return text;
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? withoutTurns(String(values[name] ?? placeholder)) : placeholder,
  );
}

/** The translations of a language by their French texts. */
type Rows = ReadonlyMap<string, string>;

/** `make` runs once for each language, at the first need. */
function onceEach<Result extends object>(make: (rows: Rows) => Result) {
  const made = new WeakMap<Rows, Result>();
  return (rows: Rows) => {
    const result = made.get(rows) ?? make(rows);
    made.set(rows, result);
    return result;
  };
}

/** The French texts by their translations; of several with the same one, the last. */
const frenchTexts = onceEach(rows => new Map(Array.from(rows, ([text, translation]) => [translation, text])));

const textsWithValues = onceEach(rows =>
  Array.from(rows).flatMap(([text, translation]) => {
    // Every other part is the name of a value.
    const parts = translation.split(/\{(\w+)\}/);
    const words = parts.filter((_, index) => index % 2 === 0);
    const names = parts.filter((_, index) => index % 2 === 1);
    // With hardly a word of its own it would fit anything.
    if (names.length === 0 || words.join('').length < 8) return [];
    const pattern = words.map(word => word.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')).join('(.+)');
    return [{ text, names, pattern: new RegExp(`^${pattern}$`, 's') }];
  }),
);

/**
 * The French of a text that `t` has given, with its values: the journal is for those who help the user, and French in
 * every language. What is no translation stays as it is.
 */
export function frenchBehind(shown: string, rows: Rows): string {
  const same = frenchTexts(rows).get(shown);
  if (same !== undefined) return same;
  for (const { text, names, pattern } of textsWithValues(rows)) {
    const values = pattern.exec(shown)?.slice(1);
    if (values)
      return fill(text, Object.fromEntries(names.map((name, at) => [name, frenchBehind(values[at] ?? '', rows)])));
  }
  // The end of a sentence that was put together.
  return shown.endsWith('.') ? `${frenchBehind(shown.slice(0, -1), rows)}.` : shown;
}

/** Marks a French text of a table that `t` translates later, where it is shown. */
export const french = <Text extends string>(text: Text) => text;

let translate: Translate = fill;
let locale = () => 'fr-FR';

/** The translate function of the code that runs in both processes: the text in the language of the process. */
export const t: Translate = (text, values) => translate(text, values);
export const coreLocale = () => locale();

/** Called once by each process, when its own translations load. */
export function setCoreTranslator(ofProcess: Translate, localeOfProcess: () => string) {
  translate = ofProcess;
  locale = localeOfProcess;
}

/** The dictionary of a language, and the tag that formats its dates and numbers. */
export interface Language {
  dictionary: Rows;
  locale: string;
}
let spoken: Language = { dictionary: new Map(), locale: LOCALES.fr };

/** That of a page or a worker, which the workers that it starts get too. */
export const language = () => spoken;

/** Pages speak so from their start, and their workers before their first answer. */
export function speakAs(dictionary: Rows, locale: string) {
  spoken = { dictionary, locale };
  setCoreTranslator(
    (text, values) => fill(dictionary.get(text) ?? text, values),
    () => locale,
  );
}
