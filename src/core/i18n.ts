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
