import { LANGUAGE_KEY } from '../../bridge/line';
import {
  french,
  frenchBehind,
  type LanguageCode,
  LOCALES,
  readLanguage,
  speakAs,
  type TextValues,
  type Translate,
  written,
} from '../../core/i18n';
// The page's language may have to be asked of the core.
import '../desktop';
import { writeStored } from '../state/storage/storage';
import { KEY_NAMES } from './keyNames';

/** The languages offered. Their labels are translated where they are shown. */
export const LANGUAGES: readonly { code: LanguageCode; label: string }[] = [
  { code: 'fr', label: french('Français') },
  { code: 'en', label: french('English') },
  { code: 'de', label: french('Deutsch') },
  { code: 'es', label: french('Español') },
];

/** In the storage that all pages of the program share. */
const CHOICE = 'ostrel.langue';

/** The page's language, for its whole life: tables may translate their texts once. All pages that are open have the same. */
export const lang = readLanguage(new URLSearchParams(location.search).get(LANGUAGE_KEY)) ?? storedLanguage();
export const locale: string = LOCALES[lang];

// Nothing of the page runs before its dictionary is there. French needs none.
export const dictionary = await loadDictionary();

const spoken = { dictionary, locale };

export const t: Translate = (text, values) => written(text, values, spoken);

/** A word of several senses: French shows the word, the others translate the key that names its sense. */
export const ts = (word: string, key: string, values?: TextValues) => t(lang === 'fr' ? word : key, values);

const UNITS = [french('o'), french('Ko'), french('Mo'), french('Go'), french('To')];
const SIZE_END = new RegExp(`(\\d)\\s(${UNITS.join('|')})$`);

/** A size written in French, "1,2 Mo", with the unit in the page's language. */
export const units = (size: string) => size.replace(SIZE_END, (_, digit, unit) => `${digit} ${t(unit)}`);

/** For the journal. */
export const inFrench = (shown: string) => frenchBehind(shown, dictionary);

/** A shortcut written with French key names, "Ctrl+Maj+S", in the page's language. */
export const keyLabel = (shortcut: string) =>
  shortcut
    .split('+')
    .map(name => KEY_NAMES.get(name)?.[lang] ?? name)
    .join('+');

/** Chooses the language of the program from its next start on. */
export const setLanguage = (code: LanguageCode) => writeStored(CHOICE, code);

speakAs(dictionary, locale);

/** The user's choice. */
export function storedLanguage(): LanguageCode {
  try {
    const chosen = readLanguage(localStorage.getItem(CHOICE));
    if (chosen) return chosen;
    if (!window.desktop) return 'fr';
    // Kept, whatever it is: the page stands still until the core has answered.
    const installed = readLanguage(window.desktop.installLanguage()) ?? 'fr';
    localStorage.setItem(CHOICE, installed);
    return installed;
  } catch {
    return 'fr';
  }
}

async function loadDictionary(): Promise<ReadonlyMap<string, string>> {
  switch (lang) {
    case 'en':
      return (await import('virtual:texts/en')).default;
    case 'de':
      return (await import('virtual:texts/de')).default;
    case 'es':
      return (await import('virtual:texts/es')).default;
    default:
      return new Map();
  }
}
