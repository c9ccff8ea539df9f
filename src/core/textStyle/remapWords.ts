import { remapRanges, type StyleRange } from './textSpans';

/** A replaced stretch of a text. */
interface Change {
  start: number;
  end: number;
  text: string;
}

/** Beyond this many pairs of words, comparing them takes too long, and the text counts as changed in one place. */
const MOST_PAIRS = 1_000_000;

/** As `remapRanges`, after corrections in several places at once: what stands between them keeps its look. */
export function remapWords<Style extends object>(
  before: string,
  after: string,
  ranges: readonly StyleRange<Style>[],
): StyleRange<Style>[] {
  let text = before;
  let moved = [...ranges];
  // From the end, so that the places before stay valid.
  for (const change of changesBetween(wordsOf(before), wordsOf(after)).reverse()) {
    const next = text.slice(0, change.start) + change.text + text.slice(change.end);
    moved = remapRanges(text, next, moved);
    text = next;
  }
  return moved;
}

const wordsOf = (text: string): string[] => text.match(/[\p{L}\p{M}\p{N}]+|\s+|./gu) ?? [];

function changesBetween(before: readonly string[], after: readonly string[]): Change[] {
  const shorter = Math.min(before.length, after.length);
  let first = 0;
  while (first < shorter && before[first] === after[first]) first++;
  let last = 0;
  while (last < shorter - first && before.at(-1 - last) === after.at(-1 - last)) last++;
  const start = before.slice(0, first).join('').length;
  const [old, typed] = [before, after].map(words => words.slice(first, words.length - last)) as [string[], string[]];
  if (old.length * typed.length > MOST_PAIRS) {
    return [{ start, end: start + old.join('').length, text: typed.join('') }];
  }
  return changesOf(old, typed, start);
}

/** The fewest words are changed: those of the longest common subsequence stay. */
function changesOf(old: readonly string[], typed: readonly string[], start: number): Change[] {
  const width = typed.length + 1;
  const common = new Uint32Array((old.length + 1) * width);
  const at = (i: number, j: number) => common[i * width + j] ?? 0;
  for (let i = old.length - 1; i >= 0; i--) {
    for (let j = typed.length - 1; j >= 0; j--) {
      common[i * width + j] = old[i] === typed[j] ? at(i + 1, j + 1) + 1 : Math.max(at(i + 1, j), at(i, j + 1));
    }
  }
  const changes: Change[] = [];
  let change: Change | undefined;
  let position = start;
  let [i, j] = [0, 0];
  while (i < old.length || j < typed.length) {
    const [word = '', newWord = ''] = [old[i], typed[j]];
    if (word === newWord) {
      change = undefined;
      i++;
      j++;
      position += word.length;
      continue;
    }
    if (!change) {
      change = { start: position, end: position, text: '' };
      changes.push(change);
    }
    if (word && (!newWord || at(i + 1, j) >= at(i, j + 1))) {
      i++;
      position += word.length;
      change.end = position;
    } else {
      j++;
      change.text += newWord;
    }
  }
  return changes;
}
