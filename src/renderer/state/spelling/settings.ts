import { lang } from '../../i18n';
import { readStoredJson, writeStoredJson } from '../storage/storage';

const SETTINGS = 'ostrel.orthographe.reglages';
const PERSONAL = 'ostrel.orthographe.mots';
const EXCLUDED = 'ostrel.orthographe.exclus';

export interface SpellSettings {
  asYouType: boolean;
  /** "#rrggbb"; null for the usual red. */
  color: string | null;
  dictionaries: readonly string[];
  /** The user has chosen them. */
  chosen: boolean;
}

export const autoSpellDictionaries = () => [lang];

export const loadSpellSettings = (): SpellSettings => ({
  asYouType: true,
  color: null,
  dictionaries: autoSpellDictionaries(),
  chosen: false,
  ...Object(readStoredJson(SETTINGS)),
});

const wordsAt = (key: string) => {
  const words = readStoredJson(key);
  return Array.isArray(words) ? words.filter(word => typeof word === 'string') : [];
};
export const personalDictionary = () => wordsAt(PERSONAL);
export const excludedWords = () => wordsAt(EXCLUDED);

/** One more word of the user's. */
export const rememberWord = (word: string) =>
  void writeStoredJson(PERSONAL, [...new Set([...personalDictionary(), word])]);
