import { commonEnds } from '../../../textStyle/textSpans';
import { isUnreadableText } from '../../unreadableText';

/** What an edit has changed of a text. */
export interface TextChange {
  /** The old text was replaced from here on up to `to`, both in the old text; words in between may have stayed. */
  from: number;
  to: number;
  /** Where a unit of the new text stood in the old one; undefined for what is new. */
  oldPlace(at: number): number | undefined;
  /** Where a unit of the old text stands now; undefined for what is gone. */
  newPlace(at: number): number | undefined;
  /** What of the old text stood where a new unit is, and how many new ones are before it there. */
  replacedBy(at: number): { from: number; to: number; rank: number };
}

/** A part that stayed. */
interface Kept {
  old: number;
  now: number;
  length: number;
}

/** Longer texts are compared by their ends alone. */
const MOST_PAIRS = 400_000;

export function compareTexts(before: string, after: string): TextChange {
  const [from, common] = commonEnds(before, after);
  const [to, end] = [before.length - common, after.length - common];
  const [gone, added] = [before.slice(from, to), after.slice(from, end)];
  const withEnds = (inside: readonly Kept[]): Kept[] => [
    { old: 0, now: 0, length: from },
    ...inside.map(({ old, now, length }) => ({ old: old + from, now: now + from, length })),
    { old: to, now: end, length: common + 1 },
  ];
  const kept = withEnds(keptWords(gone, added));
  // Words that were recognised in the place of unreadable ones are known by their lengths, and look like those.
  const alike = isUnreadableText(gone) ? withEnds(keptWords(gone, added, (a, b) => a.length === b.length)) : kept;
  const place = (at: number, side: 'old' | 'now', other: 'old' | 'now') => {
    const part = kept.find(part => part[side] <= at && at < part[side] + part.length);
    return part && part[other] + at - part[side];
  };
  return {
    from,
    to,
    oldPlace: at => place(at, 'now', 'old'),
    newPlace: at => place(at, 'old', 'now'),
    replacedBy(at) {
      const next = alike.findIndex(part => part.now > at);
      const [last, following] = [alike.at(next < 0 ? -1 : next - 1) as Kept, alike[next]];
      const rank = at - last.now - last.length;
      const end = last.old + last.length;
      return rank < 0
        ? { from: end + rank, to: end + rank + 1, rank: 0 }
        : { from: end, to: following?.old ?? before.length, rank };
    },
  };
}

/** Dots that lead from a title to its page number are a word of their own. */
const WORDS = /[.…_·]{4,}\s*|(?:(?![.…_·]{4})\S)+\s*/gu;

/** Two corrections in one paragraph leave the words between them as they are. */
function keptWords(before: string, after: string, isKept = (a: string, b: string) => a === b): Kept[] {
  const [old, now] = [before, after].map(text => Array.from(text.matchAll(WORDS))) as [
    RegExpExecArray[],
    RegExpExecArray[],
  ];
  if (old.length * now.length > MOST_PAIRS) return [];
  const width = now.length + 1;
  /** How many words the rest of both has in common. */
  const counts = new Uint16Array((old.length + 1) * width);
  const isSame = (i: number, j: number) => isKept(old[i]?.[0] ?? '', now[j]?.[0] ?? '');
  const count = (i: number, j: number) => counts[i * width + j] as number;
  for (let i = old.length - 1; i >= 0; i--)
    for (let j = now.length - 1; j >= 0; j--)
      counts[i * width + j] = isSame(i, j) ? count(i + 1, j + 1) + 1 : Math.max(count(i + 1, j), count(i, j + 1));

  const kept: Kept[] = [];
  for (let i = 0, j = 0; i < old.length && j < now.length; ) {
    if (isSame(i, j)) {
      const [word, { index }] = [old[i++] as RegExpExecArray, now[j++] as RegExpExecArray];
      const last = kept.at(-1);
      if (last && last.old + last.length === word.index && last.now + last.length === index) {
        last.length += word[0].length;
      } else kept.push({ old: word.index, now: index, length: word[0].length });
    } else if (count(i + 1, j) >= count(i, j + 1)) i++;
    else j++;
  }
  return kept;
}
