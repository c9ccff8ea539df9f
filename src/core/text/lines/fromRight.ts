// Arabic and Hebrew: pages show their letters as they are seen, from the left, and texts have them as they are read.

/** Letters of scripts that are written from right to left. */
export const FROM_RIGHT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

export const isFromRight = (text: string) => FROM_RIGHT.test(text);

/**
 * Among Arabic or Hebrew, the parts of an amount would change places at a plain space, and those of a number such as
 * "2026-0417" at its hyphen, unless a mark before it says that it is read from the left.
 */
export const withWholeNumbers = (text: string) =>
  text
    .replace(/(?<=\d) (?=\d)/g, '\xa0')
    .replace(/(?<![\d.,:/\xa0]|\d\s?[-–]\s?)(?=\d[\d.,:/\xa0]*\s?[-–]\s?\d)/g, LEFT_MARK);

const LEFT_MARK = '\u200e';
