import type { LanguageCode } from './i18n';

/** By the primary language of a Windows language identifier. */
const LANGUAGES = new Map<number, LanguageCode>([
  [12, 'fr'],
  [9, 'en'],
  [7, 'de'],
  [10, 'es'],
]);

/** The language of an installer, from its Windows language identifier in decimal: "4108", Swiss French, gives "fr". */
export function languageOfInstaller(identifier: string): LanguageCode | null {
  const number = Number.parseInt(identifier, 10);
  return number >= 1 && number <= 0xffff ? (LANGUAGES.get(number & 0x3ff) ?? null) : null;
}
