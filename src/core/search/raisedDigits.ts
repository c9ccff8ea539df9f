// The number of a note stands behind a word or a number, small and raised, and is no part of it.

/** In shares of the height of what stands before. */
const [MOST_HEIGHT, LEAST_RISE] = [0.9, 0.15];

export const isRaised = (rise: number, height: number, before: number) =>
  height < MOST_HEIGHT * before && rise > LEAST_RISE * before;

/** More of them, as in a telephone number beside a large « Tél. », belong to no note. */
const MOST_DIGITS = 3;

export const isNoteNumber = (text: string) => text.replace(/\D/g, '').length <= MOST_DIGITS;

/** As signs of their own, which are searched like digits. */
export const raisedDigits = (text: string) => text.replace(/\d/g, digit => '⁰¹²³⁴⁵⁶⁷⁸⁹'.charAt(Number(digit)));

export const RAISED_DIGIT = /[⁰¹²³⁴-⁹]/;
