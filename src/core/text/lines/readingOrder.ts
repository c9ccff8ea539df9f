// In which order the parts of Arabic and Hebrew lines are read.
import { isFromRight } from './fromRight';

export type Side = 'left' | 'right';
interface Part {
  text: string;
}

/** Where most letters are read from. Numbers are read from the left among any. */
export function sideOf(parts: readonly Part[]): Side {
  let [left, right] = [0, 0];
  for (const { text } of parts) {
    if (isFromRight(text)) right += text.length;
    else if (/\p{L}/u.test(text)) left += text.length;
  }
  return left > right || !right ? 'left' : 'right';
}

/** Where a text is read from, after an edit too; numbers and signs alone leave a paragraph as it was. */
export const sideOfText = (text: string, before: Side): Side =>
  /\p{L}/u.test(text) ? sideOf(text.split('').map(text => ({ text }))) : before;

/** Whether a text begins at its right end, as most of its letters do: it may begin with a French name. */
export const readsFromRight = (text: string) => sideOfText(text, 'left') === 'right';

/** Of the letters of a page: a few French names make no other of an Arabic one. */
const LEAST_FROM_RIGHT = 0.75;

/**
 * Whether a page is Arabic or Hebrew: then a line with more French words than others is still read from the right, if it has
 * any others.
 */
export function isPageFromRight(parts: readonly Part[]) {
  if (!parts.some(({ text }) => isFromRight(text))) return false;
  let [right, all] = [0, 0];
  for (const { text } of parts)
    for (const letter of text) {
      if (isFromRight(letter)) right++;
      if (/\p{L}/u.test(letter)) all++;
    }
  return right > LEAST_FROM_RIGHT * all;
}

/** The stretches of a line that are read against the others, with the signs between their words. */
export function turnedStretches(parts: readonly Part[], side: Side): [start: number, end: number][] {
  const isTurned = ({ text }: Part) => (side === 'left' ? isFromRight(text) : !isFromRight(text) && IN_WORD.test(text));
  const goesOn = ({ text }: Part) => isTurned({ text }) || (!isFromRight(text) && !IN_WORD.test(text));
  const stretches: [number, number][] = [];
  for (let start = 0; start < parts.length; start++) {
    if (!isTurned(parts[start] as Part)) continue;
    let end = start + 1;
    for (let at = end; at < parts.length && goesOn(parts[at] as Part); at++)
      if (isTurned(parts[at] as Part)) end = at + 1;
    const last = stretches.at(-1)?.[1] ?? 0;
    const stretch = withBracket(parts, start, end, last);
    stretches.push(stretch);
    start = stretch[1];
  }
  return stretches;
}

const IN_WORD = /[\p{L}\p{N}]/u;

/** The other one of a pair of brackets belongs to a stretch too. */
function withBracket(parts: readonly Part[], start: number, end: number, from: number): [number, number] {
  let open = 0;
  for (const { text } of parts.slice(start, end)) open += Number(/[([{]/.test(text)) - Number(/[)\]}]/.test(text));
  const other = open === 1 ? /^[)\]}]$/ : open === -1 ? /^[([{]$/ : undefined;
  if (other?.test(parts[end]?.text ?? '')) return [start, end + 1];
  return [start > from && other?.test(parts[start - 1]?.text ?? '') ? start - 1 : start, end];
}

/** Turns the parts of a line from the order in which they are seen to that in which they are read, and back. */
export function inReadingOrder<Item extends Part>(parts: readonly Item[], side = sideOf(parts)): readonly Item[] {
  if (side === 'left' && !parts.some(({ text }) => isFromRight(text))) return parts;
  const ordered = side === 'left' ? [...parts] : parts.toReversed();
  for (const [start, end] of turnedStretches(ordered, side))
    ordered.splice(start, end - start, ...ordered.slice(start, end).reverse());
  return ordered;
}

/** The places of a text that are read from the right. */
export function placesFromRight(text: string, side: Side): ReadonlySet<number> {
  const parts = text.split('').map(text => ({ text }));
  const turned = new Set(
    turnedStretches(parts, side).flatMap(([start, end]) => parts.slice(start, end).map((_, at) => start + at)),
  );
  return side === 'left' ? turned : new Set(parts.flatMap((_, at) => (turned.has(at) ? [] : at)));
}
