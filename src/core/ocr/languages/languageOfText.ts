import { detectLatinLanguages } from './detectLanguage';
import { frequentWords } from './frequentWords';

/** The languages that are told apart. Not all of them are offered. */
export const TOLD_LANGUAGES = ['fra', 'eng', 'deu', 'spa', 'ita', 'por', 'nld'];
/** In letters: what is shorter may be a name or a quotation. */
const SHORTEST = 200;

/** The language of a document by its first pages, where they are plainly in one. */
export function languageOfText(text: string): string | undefined {
  const [found, another] = text.length < SHORTEST ? [] : detectLatinLanguages(text, [...frequentWords.keys()]);
  return found && !another && TOLD_LANGUAGES.includes(found) ? found : undefined;
}
