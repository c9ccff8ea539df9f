/** What an item is numbered with, as far as a program can count on from it. */
export interface ItemCount {
  format: 'decimal' | 'lowerLetter' | 'upperLetter' | 'lowerRoman' | 'upperRoman';
  number: number;
  /** What the label has around it, as in « Art. 3 – » or "(b)". */
  before: string;
  after: string;
}

const COUNTED = /^(.*?)([1-9]\d{0,4}|\p{L}+)([^\p{L}\p{N}]*)$/su;

/** A letter may also be a Roman number: the items before tell. */
export function countsOf(label: string): ItemCount[] {
  const [, before = '', counted = '', after = ''] = COUNTED.exec(label) ?? [];
  if (!counted || /\d$/.test(before)) return [];
  const count = (format: ItemCount['format'], number: number) => ({ format, number, before, after });
  if (/\d/.test(counted)) return [count('decimal', Number(counted))];
  const isUpper = counted === counted.toUpperCase();
  if (!isUpper && counted !== counted.toLowerCase()) return [];
  const roman = romanNumber(counted.toLowerCase());
  const counts = roman ? [count(isUpper ? 'upperRoman' : 'lowerRoman', roman)] : [];
  if (!/^[a-z]$/i.test(counted)) return counts;
  const letter = count(isUpper ? 'upperLetter' : 'lowerLetter', (counted.toLowerCase().codePointAt(0) ?? 0) - 96);
  return roman === 1 ? [...counts, letter] : [letter, ...counts];
}

const TENS = ['', 'x', 'xx', 'xxx', 'xl', 'l', 'lx', 'lxx', 'lxxx', 'xc'];
const ONES = ['', 'i', 'ii', 'iii', 'iv', 'v', 'vi', 'vii', 'viii', 'ix'];
const ROMAN = new Map(TENS.flatMap((ten, tens) => ONES.map((one, ones) => [ten + one, 10 * tens + ones] as const)));

/** Up to 99. */
const romanNumber = (text: string) => ROMAN.get(text);

/** What `label` is numbered with, if it is the next one after `last`. */
export const nextCount = (last: ItemCount, label: string): ItemCount | undefined =>
  countsOf(label).find(
    ({ format, number, before, after }) =>
      format === last.format && number === last.number + 1 && before === last.before && after === last.after,
  );

const BULLETS = ['•', '◦', '▪'];

/** The sign before an item without a number, by its level. */
export const bulletOf = (level = 0) => BULLETS[level % BULLETS.length] as string;
