// The number of a note stands behind a word or a number, small and raised, and is no part of it.

/** In shares of the height of what stands before. */
const [MOST_HEIGHT, LEAST_RISE] = [0.9, 0.15];

export const isRaised = (rise: number, height: number, before: number) =>
  height < MOST_HEIGHT * before && rise > LEAST_RISE * before;

/** More of them, as in a telephone number beside a large « Tél. », belong to no note. */
const MOST_DIGITS = 3;

export const isNoteNumber = (text: string) => text.replace(/\D/g, '').length <= MOST_DIGITS;

/** As signs of their own: behind an amount, digits would make another one of it. They are searched like digits. */
export const raisedDigits = (text: string) => text.replace(/\d/g, digit => '⁰¹²³⁴⁵⁶⁷⁸⁹'.charAt(Number(digit)));

export const RAISED_DIGIT = /[⁰¹²³⁴-⁹]/;

/** The text of a raised number, given those beside it: next to digits and their units, it has signs of its own. */
export const raisedBeside = (text: string, before = '', after = '') =>
  /^\s*\d{1,3}\s*$/.test(text) && (/[\d€$£%]\s*$/.test(before) || /^\s*\d/.test(after)) ? raisedDigits(text) : text;

/** For character sets that lack most of these signs: « 1 200⁴ » becomes « 1 200 (4) ». */
export const bracketedDigits = (text: string) =>
  text.replace(/[⁰¹²³⁴-⁹]*[⁰⁴-⁹][⁰¹²³⁴-⁹]*/g, raised => ` (${raised.normalize('NFKD')})`);
