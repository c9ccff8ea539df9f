/** The interface languages, each with the tag that formats its dates and numbers. */
export const LOCALES = { fr: 'fr-FR', en: 'en-GB', de: 'de-DE', es: 'es-ES' } as const;
export type LanguageCode = keyof typeof LOCALES;

/** What a file, a page or a storage gives as language; null when it is none of ours. */
export const readLanguage = (code: unknown): LanguageCode | null =>
  typeof code === 'string' && Object.hasOwn(LOCALES, code) ? (code as LanguageCode) : null;

/** Values for the {placeholders} of a text, by their names. */
export type TextValues = Readonly<Record<string, unknown>>;
export type Translate = (french: string, values?: TextValues) => string;

/** Fills {name} in one pass: inserted values are not searched again, and a name without a value stays as written. */
export function fill(text: string, values?: TextValues): string {
  if (!values) return text;
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name] ?? placeholder) : placeholder,
  );
}

/**
 * The French of a text that `t` has given, with its values: the journal is for those who help the user, and French in
 * every language. `rows` hold the translations by their French texts. What is none of them stays as it is.
 */
export function frenchBehind(shown: string, rows: ReadonlyMap<string, string>): string {
  const [same] = [...rows].findLast(([, translation]) => translation === shown) ?? [];
  if (same !== undefined) return same;
  for (const [text, translation] of rows) {
    // Every other part is the name of a value.
    const parts = translation.split(/\{(\w+)\}/);
    const words = parts.filter((_, index) => index % 2 === 0);
    // With hardly a word of its own it would fit anything.
    if (parts.length === 1 || words.join('').length < 8) continue;
    const pattern = words.map(word => word.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')).join('(.+)');
    const values = new RegExp(`^${pattern}$`, 's').exec(shown)?.slice(1);
    if (!values) continue;
    const names = parts.filter((_, index) => index % 2 === 1);
    return fill(text, Object.fromEntries(names.map((name, at) => [name, frenchBehind(values[at] ?? '', rows)])));
  }
  return shown;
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
