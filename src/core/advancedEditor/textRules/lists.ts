import { clamp } from '../../../shared/clamp';

export const BULLETS = ['• ', '– ', '· '] as const;

export type ListKind = 'bullet' | 'number';

const levelOf = (level: number) => clamp(Math.round(level), 1, BULLETS.length);

/** After "z" comes "aa". */
const letters = (number: number): string =>
  number > 0 ? letters(Math.floor((number - 1) / 26)) + String.fromCharCode(97 + ((number - 1) % 26)) : '';

const ROMAN = [
  [10, 'x'],
  [9, 'ix'],
  [5, 'v'],
  [4, 'iv'],
  [1, 'i'],
] as const;

function roman(number: number) {
  let [rest, text] = [number, ''];
  for (const [value, sign] of ROMAN) {
    text += sign.repeat(Math.floor(rest / value));
    rest %= value;
  }
  return text;
}

const NUMBERS = [String, letters, roman];

/** In front of a line, which is counted from 0. */
export function listMark(kind: ListKind, level: number, line: number): string {
  const at = levelOf(level) - 1;
  return kind === 'bullet' ? (BULLETS[at] as string) : `${NUMBERS[at]?.(line + 1)}. `;
}

/** Any mark at the beginning of a line. */
const LIST_MARK = /^(?:[•–·] |\d+[.)] |[a-z]{1,2}\. |[ivx]+\. )/;

/** In points. */
export const listIndent = (level: number) => 18 * (levelOf(level) - 1);

/** Lines of spaces alone are no items. A column ends with U+000E. */
const itemsOf = (text: string) =>
  Array.from(text.replaceAll('\u000e', '\n').matchAll(/.*\S.*/g), ({ 0: line, index }) => ({
    start: index,
    mark: LIST_MARK.exec(line)?.[0] ?? '',
  }));

/** The mark of a line, and what comes in its place. */
export interface MarkChange {
  start: number;
  mark: string;
  next: string;
}

/** Without a kind, the marks go. */
export const changedMarks = (text: string, kind: ListKind | null, level = 1): MarkChange[] =>
  itemsOf(text)
    .map((item, line) => ({ ...item, next: kind ? listMark(kind, level, line) : '' }))
    .filter(({ mark, next }) => mark !== next);

/** Every line has just the mark that it should have. */
export const isList = (text: string, kind: ListKind, level = 1) =>
  itemsOf(text).length > 0 && changedMarks(text, kind, level).length === 0;

/** By its first line. */
export function listKind(text: string): ListKind | null {
  const { mark = '' } = itemsOf(text)[0] ?? {};
  if (!mark) return null;
  return (BULLETS as readonly string[]).includes(mark) ? 'bullet' : 'number';
}

/** Also those that other programs print. */
const ITEM = /^\s*(?:[•–·▪●◦○■□➢✓*-]|(\d{1,3})[.)])\s+/u;

/** What takes the place of a part of a text. */
interface Replaced {
  start: number;
  end: number;
  added: string;
}

/**
 * What Enter changes in a list, from its end to its beginning: the next item gets a mark, and those below it their new
 * numbers. An item that is left empty ends the list. Nothing elsewhere.
 */
export function itemAfter(text: string, [from, to]: readonly [number, number]): Replaced[] | undefined {
  const start = Math.max(text.lastIndexOf('\n', from - 1), text.lastIndexOf('\u000e', from - 1)) + 1;
  const [line = ''] = text.slice(start).replaceAll('\u000e', '\n').split('\n');
  const [mark = '', number] = ITEM.exec(line) ?? [];
  if (!mark || from < start + mark.length) return undefined;
  if (line === mark) return [{ start, end: start + mark.length, added: '' }];
  const below = Array.from(text.slice(to).matchAll(/(?<=\n\s*)\d{1,3}(?=[.)]\s)/g), ({ 0: digits, index }) => ({
    start: to + index,
    digits,
  }));
  if (!number) return [{ start: from, end: to, added: `\n${mark}` }];
  const isList = number === '1' || below.length > 0 || /^\s*\d{1,3}[.)]\s/m.test(text.slice(0, start));
  // A heading has a number too.
  if (!isList) return undefined;
  const next = Number(number) + 1;
  const isNext = below.findIndex(({ digits }, index) => Number(digits) !== next + index);
  const renumbered = below.slice(0, isNext < 0 ? undefined : isNext).map(({ start, digits }) => ({
    start,
    end: start + digits.length,
    added: String(Number(digits) + 1),
  }));
  return [...renumbered.reverse(), { start: from, end: to, added: `\n${mark.replace(number, String(next))}` }];
}
