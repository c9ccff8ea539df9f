import { isBlank } from '../cells';
import type { PlacedLetter } from './composer';
import type { Letter } from './newLetters';

/** Dots or strokes that lead to what stands at the end of a line, or wait to be written on. */
const LEADER = /(?:[.…_·]\s?){4,}|…{2,}/u;

/**
 * When the text before a leader has changed, the leader gets shorter or longer, and what comes after it stays in its
 * place. `line` is the whole line as it would be without that.
 */
export function fitLeader(line: readonly PlacedLetter[]): readonly Letter[] {
  const letters = line.map(({ letter }) => letter);
  const found = LEADER.exec(letters.map(letter => letter.text).join(''));
  let [index, at] = [0, 0];
  for (; found && at < found.index; index++) at += (letters[index] as Letter).text.length;
  const rest = letters.slice(index);
  const [first, second] = rest;
  if (!found || !first?.old || !second?.old || rest.some(({ old }) => old?.line !== first.old?.line)) return letters;

  // The space before it is made anew.
  let cut = index;
  while (cut > 0 && isBlank((letters[cut - 1] as Letter).text)) cut--;
  const [end, start] = [line[index]?.along as number, line[cut]?.along as number];
  const length = Array.from(found[0]).length;
  const kept = rest.filter((letter, index) => index >= length || (letter.old?.from as number) >= end);
  const next = kept[0]?.old?.from ?? end;
  const pitch = second.old.from - first.old.from;
  const added = kept.length === rest.length && pitch > 0 ? Math.max(0, Math.floor((next - end) / pitch)) : 0;
  const gap = { ...first, text: '', marks: [], old: undefined, width: Math.max(0, next - start - added * pitch) };
  const more = Array.from({ length: added }, () => ({ ...first, old: undefined, width: pitch }));
  return [...letters.slice(0, cut), gap, ...more, ...kept];
}
