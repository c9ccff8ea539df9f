/** The dictionaries that come with the program. */
export const BUNDLED_SPELL_DICTIONARIES: readonly string[] = ['fr', 'en', 'es', 'de'];

const isBundled = (code: string) => BUNDLED_SPELL_DICTIONARIES.includes(code.toLowerCase());

/** A language, and up to three parts that tell which kind of it: "de_DE_frami". It names files, so it holds no path. */
export const isDictionaryCode = (code: string) => /^[a-z]{2,3}(?:[_-][a-z0-9]+){0,3}$/i.test(code);

/** Whether it is a dictionary that a user can add. */
export const isAddedDictionary = (code: string) => isDictionaryCode(code) && !isBundled(code);

/** The dictionaries that judge a language while the user has chosen none, the program's own first. */
export function autoSpellDictionaries(language: string, available: readonly string[]) {
  const fitting = available.filter(code => code.split(/[_-]/)[0]?.toLowerCase() === language.toLowerCase());
  return [...fitting.filter(isBundled), ...fitting.filter(code => !isBundled(code))];
}
