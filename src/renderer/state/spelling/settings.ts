import { parseSpellSettings, type SpellSettings } from '../../../core/spelling/spellSettings';
import { byText } from '../../../shared/byText';
import { lang } from '../../i18n';
import { readStored, readStoredJson, writeStoredJson } from '../storage/storage';

const SETTINGS = 'ostrel.orthographe.reglages';
const PERSONAL = 'ostrel.orthographe.mots';
const EXCLUDED = 'ostrel.orthographe.exclus';

/** What a speller depends on. */
export const SPELL_KEYS: readonly string[] = [SETTINGS, PERSONAL, EXCLUDED];

export const loadSpellSettings = () => parseSpellSettings(readStored(SETTINGS), lang);

const wordsAt = (key: string): string[] => {
  const words = readStoredJson(key);
  return Array.isArray(words) ? words.filter(word => typeof word === 'string').sort(byText) : [];
};
/** Words that are always right. */
export const personalDictionary = () => wordsAt(PERSONAL);
/** Words that are always marked, and never suggested. */
export const excludedWords = () => wordsAt(EXCLUDED);

const keepWords = (key: string, words: readonly string[]) =>
  writeStoredJson(key, [...new Set(words.map(word => word.trim()).filter(Boolean))]);

// Who calls these tells the spellers too: see `spellerChanged`.
export const storeSpellSettings = (settings: SpellSettings) => writeStoredJson(SETTINGS, settings);
export const storePersonalWords = (words: readonly string[]) => keepWords(PERSONAL, words);
export const storeExcludedWords = (words: readonly string[]) => keepWords(EXCLUDED, words);
