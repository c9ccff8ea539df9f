/** Values for the {placeholders} of a text, by their names. */
export type TextValues = Readonly<Record<string, unknown>>;
export type Translate = (french: string, values?: TextValues) => string;

/** Fills {name} in one pass: inserted values are not searched again, and a name without a value stays as written. */
export function fill(text: string, values?: TextValues): string {
  if (!values) return text;
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}

let translate: Translate = fill;
let locale = () => 'fr-FR';

/** The translate function of the code that runs in both processes: the text in the language of the process. */
export const t: Translate = (french, values) => translate(french, values);
export const coreLocale = () => locale();

/** Called once by each process, when its own translations load. */
export function setCoreTranslator(ofProcess: Translate, localeOfProcess: () => string) {
  translate = ofProcess;
  locale = localeOfProcess;
}
