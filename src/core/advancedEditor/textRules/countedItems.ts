// How the items of lists count on.
import { GERMAN_DATE } from '../../text/lines/germanDate';

/** After "z" comes "aa". */
export const letters = (number: number): string =>
  number > 0 ? letters(Math.floor((number - 1) / 26)) + String.fromCharCode(97 + ((number - 1) % 26)) : '';

const ROMAN = [
  [10, 'x'],
  [9, 'ix'],
  [5, 'v'],
  [4, 'iv'],
  [1, 'i'],
] as const;

export function roman(number: number) {
  let [rest, text] = [number, ''];
  for (const [value, sign] of ROMAN) {
    text += sign.repeat(Math.floor(rest / value));
    rest %= value;
  }
  return text;
}

/** Also those that other programs print: "1°)" and "1°" stand in French deeds and laws. */
export const ITEM = /^\s*(?:[•–·▪●◦○■□➢✓*-]|(\d{1,3}|[a-z]|[ivx]{2,5})(?:[.)]|(?<=\d)[°º]\)?))\s+/u;

/** How the items of a list are counted, and how far this one has got. */
export interface Count {
  write(number: number): string;
  number: number;
}

/** Longer lists have numbers. */
const MOST_LETTERS = 39;

/** "i" follows "h", or begins. */
export function countsOf(mark: string): Count[] {
  // "01." may begin a phone number.
  if (/^\d/.test(mark)) return mark.startsWith('0') ? [] : [{ write: String, number: Number(mark) }];
  return [letters, roman].flatMap(write => {
    const number = Array.from({ length: MOST_LETTERS }, (_, at) => at + 1).find(at => write(at) === mark);
    return number ? { write, number } : [];
  });
}

/** The mark by which an item is counted, without its sign. */
export const countedBy = (line: string) => (GERMAN_DATE.test(line) ? undefined : ITEM.exec(line)?.[1]);

/** A text that begins here, and no further line of an item: the number above is that of its heading. */
const beginsText = (line: string) => GERMAN_DATE.test(line) || (/^\P{L}*\p{Lu}/u.test(line) && !ITEM.test(line));

/** Of lines that lead away from an item: the mark of the next one, unless another text comes between. */
export function nextMark(lines: readonly string[]): string | undefined {
  const next = lines.find(line => countedBy(line) || beginsText(line));
  return next && countedBy(next);
}

export const linesOf = (text: string) => text.replaceAll('\u000e', '\n').split('\n');

/** What takes the place of a part of a text. */
export interface Replaced {
  start: number;
  end: number;
  added: string;
}

/** The items of a text that go on counting from a number get those that come `by` later. */
export function countOn(text: string, { write, number }: Count, by: number): Replaced[] {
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
