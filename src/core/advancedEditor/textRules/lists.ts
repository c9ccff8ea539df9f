import { clamp } from '../../../shared/clamp';
import { GERMAN_DATE } from '../../text/lines/germanDate';
import {
  type Count,
  countedBy,
  countOn,
  countsOf,
  ITEM,
  letters,
  linesOf,
  nextMark,
  type Replaced,
  roman,
} from './countedItems';

export const BULLETS = ['• ', '– ', '· '] as const;

export type ListKind = 'bullet' | 'number';

const levelOf = (level: number) => clamp(Math.round(level), 1, BULLETS.length);

const NUMBERS = [String, letters, roman];

/** In front of a line, which is counted from 0. */
export function listMark(kind: ListKind, level: number, line: number): string {
  const at = levelOf(level) - 1;
  return kind === 'bullet' ? (BULLETS[at] as string) : `${NUMBERS[at]?.(line + 1)}. `;
}

/** Any mark at the beginning of a line. */
const LIST_MARK = /^(?:[•–·] |\d+[°º]?[.)] |[a-z]{1,2}\. |[ivx]+\. )/;

/** In points. */
export const listIndent = (level: number) => 18 * (levelOf(level) - 1);

/** Lines of spaces alone are no items. A column ends with U+000E. */
const itemsOf = (text: string) =>
  Array.from(text.replaceAll('\u000e', '\n').matchAll(/.*\S.*/g), ({ 0: line, index }) => ({
    start: index,
    mark: LIST_MARK.exec(line)?.[0] ?? '',
  }));

/** From the first to the last line of which letters are selected; all of the text where none are. */
export function linesWith(text: string, [from, to]: readonly [number, number]): [start: number, end: number] {
  if (from === to) return [0, text.length];
  const lines = text.replaceAll('\u000e', '\n');
  const end = lines.indexOf('\n', to - 1);
  return [lines.slice(0, from).lastIndexOf('\n') + 1, end < 0 ? text.length : end];
}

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

/** The paragraphs that stand around a text, each a list of its own lines. */
export interface TextsAround {
  above?: string | undefined;
  below?: string | undefined;
  /** What the page had in the place of the text. */
  printed?: string | undefined;
}

/** The items around tell how these are counted. A heading has a number too, but none of them goes on from there. */
function countOf(mark: string, above: readonly string[], below: readonly string[], isPrinted: boolean) {
  const counts = countsOf(mark);
  const [before, after] = [nextMark(above.toReversed()), nextMark(below)];
  return (
    counts.find(({ write, number }) => write(number - 1) === before || write(number + 1) === after) ??
    (isPrinted && below.some(line => line.trim()) ? undefined : counts.find(({ number }) => number === 1))
  );
}

/** From its end to its beginning, as other changes before it move it. */
const countedFrom = (text: string, start: number, count: Count, by: number): Replaced[] =>
  countOn(text.slice(start), count, by)
    .map(change => ({ ...change, start: change.start + start, end: change.end + start }))
    .reverse();

/** The line in which a place is. */
function lineAt(text: string, at: number) {
  const start = Math.max(text.lastIndexOf('\n', at - 1), text.lastIndexOf('\u000e', at - 1)) + 1;
  const [line = ''] = linesOf(text.slice(start));
  const [mark = ''] = ITEM.exec(line) ?? [];
  return { start, line, mark, counted: countedBy(line) };
}

/** An item becomes a line without a mark, and those below it count on from the one above. */
function withoutMark(text: string, { start, line, mark, counted = '' }: ReturnType<typeof lineAt>): Replaced[] {
  const end = start + line.length + 1;
  const above = nextMark(linesOf(text.slice(0, start)).toReversed());
  const count = countsOf(counted).find(({ write, number }) => write(number - 1) === above);
  const renumbered = count ? countedFrom(text, end, { ...count, number: count.number + 1 }, -1) : [];
  return [...renumbered, { start, end: start + mark.length, added: '' }];
}

/**
 * What Backspace changes right after the number of an item: it goes as one, and takes back what Enter has done below. Where
 * no other item tells that it is one, nothing.
 */
export function itemEnded(text: string, [from, to]: readonly [number, number]): Replaced[] | undefined {
  const at = lineAt(text, from);
  if (from !== to || !at.counted || from !== at.start + at.mark.length) return undefined;
  const changes = withoutMark(text, at);
  return changes.length > 1 || at.line === at.mark ? changes : undefined;
}

/** Whether a line goes on with the list of the line that it is joined to. */
function isNextItem(text: string, joined: ReturnType<typeof lineAt>, { start, line, mark, counted }: typeof joined) {
  if (!counted) return mark !== '' && mark === joined.mark && !GERMAN_DATE.test(line);
  const above = nextMark(linesOf(text.slice(0, start - 1)).toReversed());
  return countsOf(counted).some(({ write, number }) => write(number - 1) === above);
}

/**
 * What changes when a part of a text goes with items, or with the line break before one: those below count on, and no mark
 * stays within a line. Elsewhere, nothing.
 */
export function itemsStruck(text: string, [from, to]: readonly [number, number]): Replaced[] | undefined {
  const [first, last] = [lineAt(text, from), lineAt(text, to)];
  if (first.start === last.start) return undefined;
  const isJoined = from > first.start;
  const end = isJoined && isNextItem(text, first, last) ? Math.max(to, last.start + last.mark.length) : to;
  const struck = isJoined ? first.start + first.line.length + 1 : from;
  const rest = end === last.start ? end : last.start + last.line.length + 1;
  const below = countsOf(lineAt(text, struck).counted ?? '').flatMap(count => {
    const by = countOn(text.slice(struck, end), count, 0).length;
    return countedFrom(text, rest, { ...count, number: count.number + by }, -by);
  });
  return below.length || end > to ? [...below, { start: from, end, added: '' }] : undefined;
}

/**
 * What Enter changes in a list, from its end to its beginning: the next item gets a mark, and those below it their new
 * numbers. An item that is left empty ends the list. Nothing elsewhere.
 */
export function itemAfter(
  text: string,
  [from, to]: readonly [number, number],
  { above = '', below = '', printed = '' }: TextsAround = {},
): Replaced[] | undefined {
  const at = lineAt(text, from);
  const { start, line, mark, counted } = at;
  if (!mark || GERMAN_DATE.test(line) || from < start + mark.length) return undefined;
  if (line === mark) return withoutMark(text, at);
  if (!counted) return [{ start: from, end: to, added: `\n${mark}` }];
  const end = text.indexOf('\n', to);
  const rest = end < 0 ? '' : text.slice(end);
  const isPrinted = linesOf(printed).includes(line);
  const count = countOf(counted, linesOf(`${above}\n${text.slice(0, start)}`), linesOf(`${rest}\n${below}`), isPrinted);
  if (!count) return undefined;
  const next = { ...count, number: count.number + 1 };
  const own = mark.replace(counted, next.write(next.number));
  return [...(end < 0 ? [] : countedFrom(text, end, next, 1)), { start: from, end: to, added: `\n${own}` }];
}

/** A day, too, until more is typed. */
const NUMBER = /^\s*\d+\.\s/;

const MONTHS = 'januar jänner februar feber märz april mai juni juli august september oktober november dezember'.split(
  ' ',
);

/** Days are written like numbers of items: "1. Mai" is told from "1. Maison" by the letters that follow. */
function mayBecomeDate(typed: string) {
  const [, begun] = /^\s*\d+\.\s+(\p{L}*|[\d.\s]+)$/u.exec(typed) ?? [];
  return begun !== undefined && (/^\d/.test(begun) || MONTHS.some(month => month.startsWith(begun.toLowerCase())));
}

/**
 * What changes where the user types the mark of an item himself, up to the caret, after the one that Enter has `given` it:
 * that one goes, and items below that counted on from it go back if it was another one. Nothing elsewhere.
 */
export function markTyped(text: string, [from, to]: readonly [number, number], caret: number): Replaced[] | undefined {
  const at = lineAt(text, from);
  const [given, typed] = [text.slice(from, to), text.slice(to, caret)];
  if (at.start !== from || !given || !at.mark.startsWith(given) || typed.includes('\n')) return undefined;
  const same = given.trim();
  const [own] = ITEM.exec(typed) ?? [];
  // Not all put a space after it.
  const isSame =
    own === typed ? own.trim() === same : typed.startsWith(same) && /^\p{L}$/u.test(typed.slice(same.length));
  if (isSame) return [{ start: from, end: to, added: '' }];
  if (!own || mayBecomeDate(typed) || GERMAN_DATE.test(typed) || (own !== typed && !NUMBER.test(own))) return undefined;
  const above = linesOf(text.slice(0, from)).slice(0, -1);
  const [last = ''] = above.slice(-1);
  // Each item has two: "2. a)" follows "1. a)".
  if (ITEM.test(last.replace(ITEM, '')) && ITEM.test(last)) return undefined;
  const counted = countedBy(own);
  const begins = ({ write, number }: Count) =>
    number === 1 || above.some(line => countedBy(line) === write(number - 1));
  // "p. 12" is none.
  if (counted && !countsOf(counted).some(begins)) return undefined;
  return withoutMark(text, { ...at, mark: given });
}
