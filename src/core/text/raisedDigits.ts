// The number of a note stands behind a word or a number, small and raised, and is no part of it.
import { applyLinear, invertMatrix, type Matrix, type Point } from '../geometry/geometry';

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

/** One number or several. */
const NOTES = /^\s*\d{1,3}(?:\s*[,;]\s*\d{1,3})*\s*$/;

/** The text of raised numbers, given those beside it: next to digits and their units, they have signs of their own. */
export const raisedBeside = (text: string, before = '', after = '') =>
  NOTES.test(text) && (/[\d€$£%]\s*$/.test(before) || /^\s*\d/.test(after)) ? raisedDigits(text) : text;

/** In shares of the height of the text beside it. */
const MOST_GAP = 0.3;

/** As the engine reads it. */
interface Item {
  str: string;
  transform: readonly number[];
  width: number;
  height: number;
}

/** The texts of a page in their order, with signs of their own for the raised numbers beside amounts. */
export function withRaisedDigits<Other extends object>(items: readonly Other[]): readonly Other[] {
  const texts = items.filter((item): item is Other & Item => 'str' in item && !!String(item.str).trim());
  const raised = new Map<object, string>();
  for (const [at, item] of texts.entries()) {
    if (!NOTES.test(item.str)) continue;
    const [before, after] = [texts[at - 1], texts[at + 1]].map(other =>
      other && isRaisedBeside(item, other) ? other.str : '',
    );
    const str = raisedBeside(item.str, before, after);
    if (str !== item.str) raised.set(item, str);
  }
  return raised.size ? items.map(item => (raised.has(item) ? { ...item, str: raised.get(item) } : item)) : items;
}

function isRaisedBeside(item: Item, other: Item) {
  const [a = 0, b = 0, c = 0, d = 0, x = 0, y = 0] = other.transform;
  const step: Point = [(item.transform[4] ?? 0) - x, (item.transform[5] ?? 0) - y];
  const [along, up] = applyLinear(invertMatrix([a, b, c, d, 0, 0] satisfies Matrix), step);
  const start = along * Math.hypot(a, b);
  const gap = Math.max(start - other.width, -start - item.width);
  return gap < MOST_GAP * other.height && up < 1 && isRaised(up * other.height, item.height, other.height);
}

/** For character sets that lack most of these signs: « 1 200⁴ » becomes « 1 200 (4) ». */
export const bracketedDigits = (text: string) =>
  text.replace(/[⁰¹²³⁴-⁹]*[⁰⁴-⁹][⁰¹²³⁴-⁹]*/g, raised => ` (${raised.normalize('NFKD')})`);
