/** A part of two texts that both have, or one of them. */
export interface DiffPart {
  kind: 'same' | 'ins' | 'del';
  text: string;
}

/** Of longer changes, a comparison word by word would take too long. */
const MOST_PAIRS = 4_000_000;

const tokens = (text: string) => text.match(/\s+|\S+/g) ?? [];

export function diffWords(before: string, after: string): DiffPart[] {
  const parts: DiffPart[] = [];
  function add(kind: DiffPart['kind'], text: string) {
    const last = parts.at(-1);
    if (last?.kind === kind) last.text += text;
    else if (text) parts.push({ kind, text });
  }
  const [all, other] = [tokens(before), tokens(after)];
  // Most texts have been changed in one place, and this is asked while one types.
  const [start, tail] = commonEnds(all, other);
  const [old, now] = [all.slice(start, all.length - tail), other.slice(start, other.length - tail)];
  add('same', all.slice(0, start).join(''));
  if (old.length * now.length > MOST_PAIRS) {
    add('del', old.join(''));
    add('ins', now.join(''));
  } else {
    const common = commonLengths(old, now);
    const width = now.length + 1;
    let [i, j] = [0, 0];
    while (i < old.length || j < now.length) {
      const [gone, come] = [old[i], now[j]];
      if (gone !== undefined && gone === come) {
        add('same', gone);
        i++;
        j++;
      } else if (gone !== undefined && (come === undefined || at(i + 1, j) >= at(i, j + 1))) {
        add('del', gone);
        i++;
      } else if (come !== undefined) {
        add('ins', come);
        j++;
      }
    }
    function at(i: number, j: number) {
      return common[i * width + j] ?? 0;
    }
  }
  add('same', all.slice(all.length - tail).join(''));
  return parts;
}

/** How many words both begin with, and end with. */
function commonEnds(old: readonly string[], now: readonly string[]) {
  const shorter = Math.min(old.length, now.length);
  let start = 0;
  while (start < shorter && old[start] === now[start]) start++;
  let tail = 0;
  while (tail < shorter - start && old.at(-1 - tail) === now.at(-1 - tail)) tail++;
  return [start, tail] as const;
}

/** For each pair of places, how many words the rest of both texts have in common. */
function commonLengths(old: readonly string[], now: readonly string[]) {
  const width = now.length + 1;
  const lengths = new Uint32Array((old.length + 1) * width);
  for (let i = old.length - 1; i >= 0; i--)
    for (let j = now.length - 1; j >= 0; j--)
      lengths[i * width + j] =
        old[i] === now[j]
          ? 1 + (lengths[(i + 1) * width + j + 1] as number)
          : Math.max(lengths[(i + 1) * width + j] as number, lengths[i * width + j + 1] as number);
  return lengths;
}

export function diffCounts(parts: readonly DiffPart[]) {
  const count = (kind: DiffPart['kind']) =>
    parts.reduce((sum, part) => sum + (part.kind === kind ? (part.text.match(/\S+/g)?.length ?? 0) : 0), 0);
  return { ins: count('ins'), del: count('del') };
}
