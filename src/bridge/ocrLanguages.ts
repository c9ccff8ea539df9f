import { bytes, request, text } from './member';

/** Under the pages' address: here the engine finds the files of all languages, those that the user has added too. */
export const LANGUAGE_FILES = 'tesseract/lang';

/** The language files that the user adds for text recognition. */
export const ocrLanguageMembers = {
  /** The codes of the languages. */
  ocrLanguagesList: request().answers<string[]>(),
  /** By its name and content. Answers the code. */
  ocrLanguagesAdd: request(text(255), bytes).answers<string>(),
  ocrLanguagesRemove: request(text(255)).answers<void>(),
};
