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
