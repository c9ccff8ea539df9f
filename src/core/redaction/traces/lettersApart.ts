/** A letter, or some that the font draws as one sign. */
const SIGN = "(?:ff?[il]|ff|[\\p{L}'’-]\\p{M}*)";

/** A title whose letters stand apart. A row of dashes is none. */
const APART = new RegExp(`(?<!\\S)(?=\\p{L})${SIGN}(?: ${SIGN}){2,}(?!\\S)`, 'gu');

/** « D U P O N T » as a word. Of « J e a n D u p o n t », only a capital tells where the next one begins. */
export const titlesApart = (text: string) =>
  (text.match(APART) ?? []).map(title => title.replaceAll(' ', '').replace(/(?<=\p{Ll}\p{M}*)(?=\p{Lu})/gu, ' '));
