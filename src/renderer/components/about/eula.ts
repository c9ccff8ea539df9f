import type { LanguageCode } from '../../../core/i18n';
import de from './licence/de.json';
import en from './licence/en.json';
import es from './licence/es.json';
import fr from './licence/fr.json';

interface Eula {
  title: string;
  version: string;
  /** In translations: the French text alone is binding. */
  note?: string;
  articles: { title: string; text: string[] }[];
}

const TEXTS: Readonly<Record<LanguageCode, Eula>> = { fr, en, de, es };

/** The licence agreement, which the maker words. */
export const eulaFor = (lang: LanguageCode) => TEXTS[lang];
