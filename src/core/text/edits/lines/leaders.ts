import { isBlank } from '../../lines/cells';
import type { TextCell } from '../../pageText';
import type { EditedLetter } from '../letters/newLetters';
import type { OldLetter } from '../letters/oldBlock';
import type { PlacedLetter } from './composer';

/** Dots or strokes that lead to what stands at the end of a line. Where a space parts them, they wait to be written on. */
const LEADER = /(?<![.…_·]|[.…_·]{2}\s)(?:[.…_·]{4,}|…{2,}|(?:[.…_·]\s){3,}[.…_·])\s?(?![.…_·]|\s[.…_·]{2})/u;
const LEADERS = new RegExp(LEADER, 'gu');
/** Of their distance: the last one may stand nearer to the text behind it, whose place programs round. */
const NEARER = 0.2;
const ONLY_LEADER = /^[\s.…_·]{4,}$/u;

export const hasLeader = (text: string) => LEADER.test(text);

/** Some files have one text for all dots of a leader: here each dot has its own. */
export function partLeaders(cells: readonly TextCell[]): readonly TextCell[] {
  const parted = [...cells];
  for (const [at, { text }] of cells.entries()) {
    const dots = ONLY_LEADER.test(text) ? (text.match(/\s*\S(?:\s+$)?/gu) ?? []) : [];
    const own = cells.slice(at, at + dots.length);
    if (dots.length < 2 || own.some((cell, index) => !cell.glyph || (index > 0 && cell.text !== ''))) continue;
    for (const [index, cell] of own.entries()) parted[at + index] = { ...cell, text: dots[index] as string };
  }
  return parted;
}

/**
 * When the text around a leader has changed, the leader gets shorter or longer, and the line ends where it did. `line` is
 * the whole line as it would be without that. Where it is too long, some dots stay until it `isWrapped`: then the line that
 * has them gets the others back.
 */
export function fitLeader(line: readonly PlacedLetter[], isWrapped = false): readonly EditedLetter[] {
  const letters = line.map(({ letter }) => letter);
  const places = leadersIn(letters);
  const first = letters.find(({ old }) => old)?.old;
  const before: OldLetter[] = [];
  for (let old = first; old; old = old.next) before.push(old);
  if (Math.max(places.length, leadersIn(before).length) < 2) return fitOne(line, isWrapped);
  if (letters.some(({ old }) => old && old.line !== first?.line)) return letters;

  // Several of them are places to be filled in. Each ends where it did, whatever stands behind it.
  const fitted: EditedLetter[] = [];
  let [done, shift] = [0, 0];
  for (const { index, 0: dots } of places) {
    const after = indexOf(letters, index + dots.length);
    const part = line.slice(done, after).map(({ letter, along }) => ({ letter, along: along + shift }));
    const [first, last] = [part[0], part.at(-1)];
    if (!first || !last) continue;
    const end = last.along + last.letter.width;
    const isInPlace = Math.abs(end - (last.letter.old?.to ?? end)) < 0.01;
    const own = isInPlace ? part.map(({ letter }) => letter) : fitOne(part, isWrapped);
    fitted.push(...own);
    shift += own.reduce((sum, { width }) => sum + width, first.along) - end;
    done = after;
  }
  return [...fitted, ...letters.slice(done)];
}

export const leadersIn = (letters: readonly { text: string }[]) => [
  ...letters
    .map(({ text }) => text)
    .join('')
    .matchAll(LEADERS),
];

function fitOne(line: readonly PlacedLetter[], isWrapped: boolean): readonly EditedLetter[] {
  const letters = line.map(({ letter }) => letter);
  const found = LEADER.exec(letters.map(letter => letter.text).join(''));
  if (!found) return letters;
  const index = indexOf(letters, found.index);
  const after = indexOf(letters, found.index + found[0].length);
  const leader = letters.slice(index, after);
  const dots = leader.filter(({ text }) => !isBlank(text));
  const [first, last] = [dots[0]?.old, dots.at(-1)?.old];
  if (!first || !last || first === last || leader.some(({ old }) => old?.line !== first.line)) return letters;
  // In a running text, dots wait to be written on and stay as they are.
  if (letters.slice(after).some(({ old }) => old && old.line !== first.line)) return letters;

  // The space before it is made anew.
  let cut = index;
  while (cut > 0 && isBlank((letters[cut - 1] as EditedLetter).text)) cut--;
  const [end, start] = [line[index]?.along as number, line[cut]?.along as number];
  const step = (dots[1]?.old ?? last).from - first.from;
  const average = (last.from - first.from) / (dots.length - 1);
  const isShortened = average > 1.5 * step;
  if (isWrapped && !isShortened) return letters;
  const pitch = isShortened ? step : average;
  const rest = line.slice(after);
  const next = leader.at(-1)?.old?.next;
  const tail = tailStart(rest, next, last.to);
  const shift = tail - (next?.from ?? last.to);
  const from = Math.ceil((end - first.from) / pitch - 0.01);
  const to = Math.floor((last.from + shift - first.from) / pitch + NEARER);

  const model = { ...(dots[0] as EditedLetter), old: undefined };
  const space = (width: number): EditedLetter => ({ ...model, text: '', marks: [], width: Math.max(0, width) });
  const behind = rest.map(({ letter }) => letter);
  if (!isWrapped && tail < end - pitch) {
    const few =
      dots.length > 4 ? [...dots.slice(0, 3), ...leader.slice(leader.indexOf(dots.at(-1) as EditedLetter))] : leader;
    return [...letters.slice(0, index), ...few, ...behind];
  }
  if (to < from) return [...letters.slice(0, index), space(tail - end), ...behind];
  const fitted = Array.from({ length: to - from + 1 }, (_, rank) => ({
    ...(dots[from + rank] ?? model),
    width: pitch,
  }));
  Object.assign(fitted.at(-1) as EditedLetter, { width: tail - first.from - to * pitch });
  return [...letters.slice(0, cut), space(first.from + from * pitch - start), ...fitted, space(0), ...behind];
}

/** The letter at a place of their text. */
function indexOf(letters: readonly EditedLetter[], place: number) {
  let at = 0;
  const index = letters.findIndex(({ text }) => {
    at += text.length;
    return at > place;
  });
  return index < 0 ? letters.length : index;
}

/** Where the text after a leader begins if it ends where it did; `old` is the letter with which that began, if any. */
function tailStart(rest: readonly PlacedLetter[], old: OldLetter | undefined, leaderEnd: number): number {
  const [first, last] = [rest[0], rest.findLast(({ letter }) => !isBlank(letter.text))];
  if (!first || !last) return old?.from ?? leaderEnd;
  let right = old?.to ?? leaderEnd;
  for (let letter = old; letter; letter = letter.next) if (!isBlank(letter.text)) right = letter.to;
  return right - (last.along + last.letter.width - first.along);
}
