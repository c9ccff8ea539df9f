/** The first of the letters that are asked for below: nearly all glyphs of all pages come before. */
const FIRST = '\u0622';
const FORMS = /[\ufb1d-\ufdfb\ufe70-\ufefc]/g;
/** No font joins these two, only the same ones the other way round. */
const TURNED_LAM = /^([\u0622\u0623\u0625\u0627])\u0644$/;

/**
 * Some files name the forms that Arabic letters take within a word, and some give the two of "لا" as they are seen. Who
 * searches or copies means the letters themselves.
 */
export const arabicLetters = (text: string) =>
  text < FIRST ? text : text.replace(FORMS, form => form.normalize('NFKC')).replace(TURNED_LAM, '\u0644$1');
