/** What is looked for in texts, letter for letter. */
export interface SoughtText {
  text: string;
  matchCase: boolean;
}

export type Span = readonly [start: number, end: number];

/** What one key stands for, and letters that a file may have as one sign. A blank before its end tells that a line runs on. */
const ALSO: Readonly<Record<string, string>> = {
  ' ': '[^\\S\\n]\\n?',
  "'": "['’]",
  ff: '(?:ff|ﬀ)',
  fi: '(?:fi|ﬁ)',
  fl: '(?:fl|ﬂ)',
  ffi: '(?:ffi|ﬀi|fﬁ|ﬃ)',
  ffl: '(?:ffl|ﬀl|fﬂ|ﬄ)',
};

/**
 * Gives the places of a text in others, from the left and without overlaps. With another accent, a letter is another one, and
 * within a longer number, a number: « 33 913,00 » isn't in « 733 913,00 ».
 */
export function occurrencesOf({ text, matchCase }: SoughtText): (searched: string) => Span[] {
  if (!text) return () => [];
  const parts = text.normalize('NFC').match(matchCase ? /ff[il]|f[fil]|./gsu : /ff[il]|f[fil]|./gisu) ?? [];
  const source = parts.map(part => ALSO[part.toLowerCase()] ?? part.replace(/[\\^$.*+?()[\]{}|/]/, '\\$&')).join('');
  const pattern = new RegExp(
    `${noNumberBefore(text)}${source}(?!\\p{M})${noNumberAfter(text)}`,
    matchCase ? 'gu' : 'giu',
  );
  return searched => Array.from(searched.matchAll(pattern), ({ 0: found, index }) => [index, index + found.length]);
}

/** Whether a text is one that is left within longer numbers. */
export const isNumberAtEnd = (text: string) => /^\d|\d$/.test(text);

function noNumberBefore(text: string) {
  const [digits] = /^\d+/.exec(text) ?? [''];
  const thousands = digits.length === 3 ? '(?<!(?<!\\d)\\d{1,3}[^\\S\\n])' : '';
  return digits && `(?<!\\d,?)${thousands}`;
}

function noNumberAfter(text: string) {
  const [digits, comma] = /(,?)\d+$/.exec(text) ?? [''];
  const hundreds = !comma && digits.length <= 3 ? '(?![^\\S\\n]\\d{3}(?!\\d))' : '';
  return digits && `(?!\\d)${hundreds}`;
}

/** After how many of its letters a text is parted, where another one ends with what is before, or begins with the rest. */
export interface Parted {
  ends: readonly number[];
  begins: readonly number[];
}

/** In letters. Nearly all texts that end or begin with something else differ in so many: a closer look takes far longer. */
const GLANCE = 24;

/** The same for all that `occurrencesOf` takes for the same. */
const folded = (text: string) =>
  text.normalize('NFKD').replace(/\s/g, '').replaceAll('’', "'").toLowerCase().toUpperCase();

interface Glanced {
  text: string;
  letters: string;
}

/** Finds the parts of a text that runs on from one paragraph to another: at a space, or where a hyphen parts a word. */
export function partsOf({ text, matchCase }: SoughtText): (texts: readonly string[]) => Parted {
  const parts = Array.from({ length: Math.max(0, text.length - 1) }, (_, at) => {
    const place = at + 1;
    const [before, after] = [text.slice(0, place), text.slice(place)];
    const isWhole = /\s$/.test(before);
    const last = isWhole ? before.trimEnd() : `${before}-`;
    return {
      place,
      isPart: !/^\s/.test(after) && (isWhole || /\p{L}$/u.test(before)),
      last,
      lastLetters: folded(last.slice(-GLANCE)),
      first: after,
      firstLetters: folded(after.slice(0, GLANCE)),
    };
  }).filter(({ isPart }) => isPart);
  const most = 2 * text.length + 2;
  return texts => {
    const [ends, starts] = [
      texts.map(one => one.trimEnd().slice(-most)),
      texts.map(one => one.trimStart().slice(0, most)),
    ].map(some => some.map(text => ({ text, letters: folded(text) }))) as [Glanced[], Glanced[]];
    const placesOf = (text: string, searched: string) => occurrencesOf({ text, matchCase })(searched);
    return {
      ends: parts.flatMap(({ place, last, lastLetters }) =>
        ends.some(
          ({ text, letters }) =>
            letters.endsWith(lastLetters) && placesOf(last, text).some(([, to]) => to === text.length),
        )
          ? place
          : [],
      ),
      begins: parts.flatMap(({ place, first, firstLetters }) =>
        starts.some(
          ({ text, letters }) => letters.startsWith(firstLetters) && placesOf(first, text).some(([from]) => from === 0),
        )
          ? place
          : [],
      ),
    };
  };
}

/** How often a text runs on from these to those. */
export const runningOn = ({ ends }: Pick<Parted, 'ends'>, { begins }: Pick<Parted, 'begins'>) =>
  ends.filter(place => begins.includes(place)).length;
