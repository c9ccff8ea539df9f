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

/** The translations of a language by their French texts. */
type Rows = ReadonlyMap<string, string>;

/** The dictionary of a language, and the tag that formats its dates and numbers. */
export interface Language {
  dictionary: Rows;
  locale: string;
}

/** No French line ends before « : ; ? ! » or inside the quotes. */
export const keepTogether = (french: string) => french.replace(/ (?=[:;?!»])|(?<=«) /g, '\u00a0');
const withPlainSpaces = (french: string) => french.replace(/\u00a0(?=[:;?!»])|(?<=«)\u00a0/g, ' ');

/** Tests compare texts with those of the sources, which have ordinary spaces. */
const asInSources = import.meta.env.MODE === 'test';

/** {name}, or {name|page lue|pages lues}: what is said of one and of several. */
const PLACEHOLDER = /\{(\w+)(?:\|([^|}]*)\|([^}]*))?\}/g;

/**
 * A text as its reader sees it. Fills {name} in one pass: inserted values are not searched again, and a name without a
 * value stays as written. A value, such as a name from a document, can't turn around what is read of it.
 */
export function written(french: string, values: TextValues | undefined, { dictionary, locale }: Language): string {
  const text = dictionary.get(french) ?? (asInSources ? french : keepTogether(french));
  if (!values) return text;
  return text.replace(PLACEHOLDER, (placeholder, name: string, one?: string, several = '') => {
    if (!Object.hasOwn(values, name)) return placeholder;
    const value = values[name] ?? placeholder;
    if (one === undefined) return withoutTurns(String(value));
    return isOne(value, locale) ? one : several;
  });
}

/** French has no plural below two. */
function isOne(value: unknown, locale: string) {
  const count = Number(value);
  return locale === LOCALES.fr ? Math.abs(count) < 2 : count === 1;
}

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
    const names: string[] = [];
    let letters = 0;
    const pattern = translation.replace(PARTS, (part, name?: string, one?: string, several = '') => {
      if (one !== undefined) return `(?:${literally(one)}|${literally(several)})`;
      if (name) {
        names.push(name);
        return '(.+)';
      }
      letters += part.length;
      return literally(part);
    });
    // With hardly a word of its own it would fit anything.
    return names.length > 0 && letters >= 8 ? [{ text, names, pattern: new RegExp(`^${pattern}$`, 's') }] : [];
  }),
);

/** A placeholder, or what stands between two. */
const PARTS = new RegExp(`${PLACEHOLDER.source}|[^{]+|\\{`, 'g');
const literally = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/**
 * The French of a text that `t` has given, with its values and ordinary spaces: the journal is for those who help the
 * user, and French in every language. What is no translation stays as it is.
 */
export function frenchBehind(shown: string, rows: Rows): string {
  const same = frenchTexts(rows).get(shown);
  if (same !== undefined) return same;
  for (const { text, names, pattern } of textsWithValues(rows)) {
    const found = pattern.exec(shown)?.slice(1);
    if (!found) continue;
    const values = found.map(value => frenchBehind(value, rows));
    return withPlainSpaces(written(text, Object.fromEntries(names.map((name, at) => [name, values[at]])), FRENCH));
  }
  // The end of a sentence that was put together.
  return shown.endsWith('.') ? `${frenchBehind(shown.slice(0, -1), rows)}.` : withPlainSpaces(shown);
}

/** Marks a French text of a table that `t` translates later, where it is shown. */
export const french = <Text extends string>(text: Text) => text;

const FRENCH: Language = { dictionary: new Map(), locale: LOCALES.fr };

let translate: Translate = (text, values) => written(text, values, FRENCH);
let locale = () => FRENCH.locale;

/** The translate function of the code that runs in both processes: the text in the language of the process. */
export const t: Translate = (text, values) => translate(text, values);
export const coreLocale = () => locale();

/** Called once by each process, when its own translations load. */
export function setCoreTranslator(ofProcess: Translate, localeOfProcess: () => string) {
  translate = ofProcess;
  locale = localeOfProcess;
}

let spoken = FRENCH;

/** That of a page or a worker, which the workers that it starts get too. */
export const language = () => spoken;

/** Pages speak so from their start, and their workers before their first answer. */
export function speakAs(dictionary: Rows, locale: string) {
  spoken = { dictionary, locale };
  setCoreTranslator(
    (text, values) => written(text, values, spoken),
    () => locale,
  );
}
