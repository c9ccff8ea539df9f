import { clamp } from '../../../shared/clamp';
import { GERMAN_DATE } from '../../text/lines/germanDate';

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
const ITEM = /^\s*(?:[•–·▪●◦○■□➢✓*-]|(\d{1,3}|[a-z]|[ivx]{2,5})[.)])\s+/u;

/** How the items of a list are counted, and how far this one has got. */
interface Count {
  write(number: number): string;
  number: number;
}

/** Longer lists have numbers. */
const MOST_LETTERS = 39;

/** "i" follows "h", or begins. */
function countsOf(mark: string): Count[] {
  // "01." may begin a phone number.
  if (/^\d/.test(mark)) return mark.startsWith('0') ? [] : [{ write: String, number: Number(mark) }];
  return [letters, roman].flatMap(write => {
    const number = Array.from({ length: MOST_LETTERS }, (_, at) => at + 1).find(at => write(at) === mark);
    return number ? { write, number } : [];
  });
}

/** The paragraphs that stand around a text, each a list of its own lines. */
export interface TextsAround {
  above?: string | undefined;
  below?: string | undefined;
  /** What the page had in the place of the text. */
  printed?: string | undefined;
}

/** The mark by which an item is counted, without its sign. */
const countedBy = (line: string) => (GERMAN_DATE.test(line) ? undefined : ITEM.exec(line)?.[1]);

/** A text that begins here, and no further line of an item: the number above is that of its heading. */
const beginsText = (line: string) => GERMAN_DATE.test(line) || (/^\P{L}*\p{Lu}/u.test(line) && !ITEM.test(line));

/** Of lines that lead away from an item: the mark of the next one, unless another text comes between. */
function nextMark(lines: readonly string[]): string | undefined {
  const next = lines.find(line => countedBy(line) || beginsText(line));
  return next && countedBy(next);
}

const linesOf = (text: string) => text.replaceAll('\u000e', '\n').split('\n');

/** The items around tell how these are counted. A heading has a number too, but none of them goes on from there. */
function countOf(mark: string, above: readonly string[], below: readonly string[], isPrinted: boolean) {
  const counts = countsOf(mark);
  const [before, after] = [nextMark(above.toReversed()), nextMark(below)];
  return (
    counts.find(({ write, number }) => write(number - 1) === before || write(number + 1) === after) ??
    (isPrinted && below.some(line => line.trim()) ? undefined : counts.find(({ number }) => number === 1))
  );
}

/** What takes the place of a part of a text. */
export interface Replaced {
  start: number;
  end: number;
  added: string;
}

/** The items of a text that go on counting from a number get those that come `by` later. */
function countOn(text: string, { write, number }: Count, by: number): Replaced[] {
  const changes: Replaced[] = [];
  let start = 0;
  for (const line of linesOf(text)) {
    const mark = countedBy(line);
    if (mark ? mark !== write(number + changes.length) : beginsText(line)) break;
    if (mark) {
      const at = start + line.indexOf(mark);
      changes.push({ start: at, end: at + mark.length, added: write(number + changes.length + by) });
    }
    start += line.length + 1;
  }
  return changes;
}

/**
 * The texts below a list that has got more or fewer items: as far as they are its next ones, with their new numbers. Some pages have
 * each item as a paragraph of its own.
 */
export function itemsBelow(before: string, after: string, below: readonly string[]): string[] {
  const [old, now] = [before, after].map(text => linesOf(text.trimEnd())) as [string[], string[]];
  const [last, counted] = [old, now].map(lines => countedBy(lines.at(-1) as string));
  const added = now.length - old.length;
  const count =
    last && added ? countsOf(last).find(({ write, number }) => write(number + added) === counted) : undefined;
  const texts: string[] = [];
  for (let number = (count?.number ?? 0) + 1; count && texts.length < below.length; ) {
    const text = below[texts.length] as string;
    const changes = countOn(text, { ...count, number }, added);
    if (!changes.length || text.slice(0, changes[0]?.start).trim()) break;
    texts.push(
      changes.reduceRight((text, { start, end, added }) => text.slice(0, start) + added + text.slice(end), text),
    );
    number += changes.length;
  }
  return texts;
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
