// A quick look that tells where a search can find nothing. It reads a text fifteen times as fast as the search itself.
import { fuzzyTolerance } from './editDistance';
import { normalizeQuery, normalizer, type SearchOptions } from './normalize';
import { stemFr } from './stemFr';

const [UNKNOWN, NOTHING, SEVERAL] = [0, 1, 2];
const LINE_FEED = 10;
/** For each UTF-16 unit, what it gives: one of the above, or the byte of its letter. */
const known = new Uint8Array(0x10000);
const formOf = normalizer({ asTyped: true });

/** Letters beyond ASCII share few bytes. Two that are taken for the same cost a search that finds nothing, no more. */
const byteOf = (code: number) => (code < 0x80 ? code : 0xa0 + (code % 0x60));

const bytesOf = (code: number) =>
  Array.from(formOf(code).match(/[\p{L}\p{N}]/gu) ?? [], letter => byteOf(letter.codePointAt(0) as number));

function kindOf(unit: number) {
  const [first = NOTHING, ...more] = bytesOf(unit);
  return unit >= 0xd800 && unit < 0xe000 ? SEVERAL : more.length ? SEVERAL : first;
}

/** For all but long texts: a buffer for each would cost more than its letters. */
const room = new Uint8Array(1 << 16);
const decoder = new TextDecoder('latin1');

/** A byte for each. They are there until the next call. `lineEnds` takes how many there are up to the end of each line. */
function readLetters(text: string, lineEnds?: number[]): Uint8Array {
  let letters = text.length < room.length ? room : new Uint8Array(text.length);
  let count = 0;
  for (let at = 0; at < text.length; at++) {
    const unit = text.charCodeAt(at);
    let kind = known[unit] as number;
    if (kind === UNKNOWN) kind = known[unit] = kindOf(unit);
    if (kind === NOTHING) {
      if (unit === LINE_FEED) lineEnds?.push(count);
      continue;
    }
    if (kind !== SEVERAL) {
      letters[count++] = kind;
      continue;
    }
    const code = text.codePointAt(at) as number;
    const bytes = bytesOf(code);
    if (code > 0xffff) at++;
    // A ligature can be longer than what is left.
    if (count + bytes.length + text.length - at > letters.length) {
      const longer = new Uint8Array(2 * letters.length + bytes.length);
      longer.set(letters);
      letters = longer;
    }
    letters.set(bytes, count);
    count += bytes.length;
  }
  lineEnds?.push(count);
  return letters.subarray(0, count);
}

/** The letters and digits of a text, without accents, capitals and all that stands between them: a byte for each. */
export const lettersOf = (text: string): string => decoder.decode(readLetters(text));

/** Where the text has the letters of a term: from which line to which, one after the other. */
export function linesWith(term: string): (text: string) => [first: number, last: number][] {
  const asked = readLetters(term).slice();
  return text => {
    const lineEnds: number[] = [];
    const letters = readLetters(text, lineEnds);
    const found: [first: number, last: number][] = [];
    let line = 0;
    for (let at = 0; at <= letters.length - asked.length; at++) {
      let same = 0;
      while (same < asked.length && letters[at + same] === asked[same]) same++;
      if (same < asked.length) continue;
      while ((lineEnds[line] as number) <= at) line++;
      let last = line;
      while ((lineEnds[last] as number) < at + asked.length) last++;
      found.push([line, last]);
    }
    return found;
  };
}

/** Whether a search for the term may find something where these letters are. */
export function firstLook(term: string, options: SearchOptions = {}): (letters: string) => boolean {
  if (options.stem) {
    // The end of a word can change with its family, and no more than its last letters.
    const stems = normalizeQuery(term, { ignoreAccents: false }).match(/[\p{L}\p{N}]+/gu) ?? [];
    const beginnings = stems
      .map(word => lettersOf(stemFr(word)))
      .map(stem => stem.slice(0, Math.max(stem.length - 3, 2)));
    return letters => beginnings.every(beginning => letters.includes(beginning));
  }
  if (!options.fuzzy) {
    const asked = lettersOf(term);
    return letters => letters.includes(asked);
  }
  // Of so many parts, one is free of faults.
  const words = normalizeQuery(term, options)
    .split(' ')
    .map(word => partsOf(lettersOf(word), fuzzyTolerance(word.length) + 1));
  return letters => words.every(parts => parts.some(part => letters.includes(part)));
}

function partsOf(word: string, count: number) {
  const cut = (part: number) => Math.floor((part * word.length) / count);
  return Array.from({ length: count }, (_, part) => word.slice(cut(part), cut(part + 1)));
}
