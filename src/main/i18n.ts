import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import makeDictionary from 'virtual:texts/all';
import {
  frenchBehind,
  type Language,
  type LanguageCode,
  LOCALES,
  readLanguage,
  setCoreTranslator,
  type Translate,
  written,
} from '../core/i18n';
import { installLanguage } from './installLanguage';
import { profileFolder } from './profile';

let current: (Language & { language: LanguageCode }) | undefined;

const speak = (language: LanguageCode) => {
  const dictionary = language === 'fr' ? new Map<string, string>() : makeDictionary(language);
  current = { language, dictionary, locale: LOCALES[language] };
  return current;
};
const spoken = () => current ?? speak(firstLanguage());

/** The text in the program's language. */
export const t: Translate = (text, values) => written(text, values, spoken());
/** A word of several senses: French shows the word, the others translate the key that names its sense. */
export const ts = (word: string, key: string) => (mainLanguage() === 'fr' ? word : t(key));
/** For the journal. */
export const inFrench = (shown: string) => frenchBehind(shown, spoken().dictionary);

export const mainLanguage = () => spoken().language;
export const mainLocale = () => spoken().locale;

/** For a thread of the core, which is told the language. */
export function speakLanguage(language: LanguageCode) {
  if (language !== mainLanguage()) speak(language);
}

let isSettled = false;
/** What all speak until the last page has gone, once the first one has told. */
export const settledLanguage = () => (isSettled ? mainLanguage() : undefined);

/** Called when no page is left that speaks the language: the next one tells its own. */
export function unsettleLanguage() {
  isSettled = false;
  current = undefined;
}

/** Takes the user's choice from a page. That of the first one is spoken at once, any later one from the next start on. */
export function setMainLanguage(code: unknown) {
  const language = readLanguage(code);
  if (!language) return;
  if (!isSettled) speakLanguage(language);
  isSettled = true;
  if (language === firstLanguage()) return;
  try {
    mkdirSync(dirname(languageFile()), { recursive: true });
    writeFileSync(languageFile(), language);
  } catch {
    // The next start then speaks the former language until its first page reports.
  }
}

/** Before any page has told. */
const firstLanguage = () => storedLanguage() ?? installLanguage() ?? 'fr';

const languageFile = () => join(profileFolder(), 'langue.txt');

function storedLanguage() {
  try {
    return readLanguage(readFileSync(languageFile(), 'utf8').trim());
  } catch {
    return null;
  }
}

setCoreTranslator(t, mainLocale);
