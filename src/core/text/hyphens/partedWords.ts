// Words that were parted at the end of a line: "com-/mune" is one word, and "procès-/verbal" keeps its hyphen.
import { wordList } from './wordSource';

const WORDS = /\p{L}+(?:[-\u2010]\p{L}+)*/gu;
/** Recognised text, and that of some programs, has a space after the hyphen. */
const HALF = /\p{L}[-\u2010]\s*$/u;

/** Whether a word may go on in the next line. */
export const endsInHalf = (text: string) => HALF.test(text);

/** Whether a number goes on in the next line, after a hyphen of its own. */
export const isNumberParted = (before: string, after: string) => NUMBER.test(before) && NUMBER_END.test(after);

/** How much of a printed line stands in a running text, at its place there: all but the hyphen that only parts a word. */
export function flowingPart(line: string, text: string, at: number): string {
  if (text.startsWith(line, at)) return line;
  const shown = line.trimEnd();
  return text.startsWith(shown, at) ? shown : shown.replace(/[-\u2010]$/, '');
}

/** Whether a printed line ends with half a word, whose hyphen is not in the running text. */
export const isParted = (line: string, text: string, at: number) =>
  flowingPart(line, text, at).length < line.trimEnd().length;

/** After the hyphen of "Vor- und Nachteile". */
const OTHER_WORD = /^(?:und|oder|bzw|et|ou|and|or|y|o)(?![\p{L}-])/u;
/** In French "y" belongs to the verb: "choisissez-y", "vas-y". */
const [FRENCH_VERB, Y] = [/(?:ez|[^n]s)[-\u2010]?\s*$/, /^y(?![\p{L}-])/u];
/** The hyphens of addresses and file names are all their own: "www.contre-/partie.fr", "rap-/port.pdf". */
const [ADDRESS, ADDRESS_END] = [
  /(?:https?:|www\.|@)\S*$/i,
  /^[\p{L}\d-]+(?:\.[\p{L}\d-]+)*(?:@|\.[a-z]{2,4}(?!\p{L}))/u,
];
/** "en 2024-/2025", "au 04-76-/12-34-56"; but not amounts with their sign behind them. */
const [NUMBER, NUMBER_END] = [/\s\S*(?<![\d.,])\d+[-\u2010]$/, /^\d/];
/** "peut-on", "habita-t-il": what such halves make together may be a word too. */
const VERB_AND_SUBJECT = /(?:[td]\/|\/t-)(?:ils?|elles?|on)$/;
/** Shorter words are no evidence: "vat", "dit". */
const SHORTEST = 4;
/** Of a word made of others. */
const SHORTEST_PART = 3;
/** No word of a text has more letters, and few addresses. */
const LONGEST = 100;
/** Of the words of a page in one of the lists' languages: others are names. Of an Italian or a Dutch one, 0.3 are listed too. */
const LEAST_KNOWN = 0.4;
/** So many words tell whether their language is one of the lists'. */
const ENOUGH_WORDS = 100;

/** What follows a hyphen that belongs to the word: "peut-être", "celui-ci". No syllable looks like these. */
const COMPOUND = /^(?:être|vous|ci|là|mêmes?|moi|toi|lui|elles?|ils?|on|ce|dessus|dessous|delà|devant)(?!\p{L})/u;
/** The middle of a longer one: "Boulogne-sur-Mer", "rez-de-chaussée", "day-to-day"; but not "deman-de-t-il". */
const LINK =
  /^(?:à|aux?|des?|du|en|et|l[eè][sz]|sous|sur|am|an|der|und|and|by|for|in|of|on|the|to|up)-(?!(?:t|moi|toi|lui|leur|nous|vous|l[ae]s?|ils?|elles?|on|ce)(?!\p{L}))\p{L}/u;

/** Those of a text in small letters, without the halves at the ends and the beginnings of its lines. */
function wholeWords(lines: Iterable<readonly string[]>): Set<string> {
  const words = new Set<string>();
  let followsHalf = false;
  for (const parts of lines) {
    for (const text of parts) {
      const found = plain(text).match(WORDS) ?? [];
      const end = found.length - Number(endsInHalf(text));
      for (let at = Number(followsHalf); at < end; at++) words.add((found[at] as string).toLowerCase());
    }
    followsHalf = parts.some(endsInHalf);
  }
  return words;
}

/** Few texts have anything to be changed, which a look tells sooner. */
const plain = (text: string) =>
  /[\u0300-\u036f\u2010]/.test(text) ? text.normalize('NFC').replaceAll('\u2010', '-') : text;
const withoutHyphen = (text: string) => text.replace(/[-\u2010]\s*$/, '');

/** Tells the parted words of a text by its other words and by the program's dictionaries. In doubt the hyphen stays. */
export class PartedWords {
  private words: ReadonlySet<string> | undefined;
  /** Whether the text is in a language of the lists. */
  private isListedLanguage: boolean | undefined;

  /** The lines are asked for once a word is in doubt: few texts have any. */
  constructor(private readonly linesOf: () => Iterable<readonly string[]>) {}

  /** What stands between a text that ends in half a word, with or without its hyphen, and the next line: nothing, "-" or "- ". */
  jointOf(before: string, after: string): '' | '-' | '- ' {
    const [end, start] = [plain(before.slice(-LONGEST)), plain(after.slice(0, LONGEST))];
    if (OTHER_WORD.test(start)) return Y.test(start) && FRENCH_VERB.test(end) ? '-' : '- ';
    if (ADDRESS.test(end.trimEnd()) || ADDRESS_END.test(start)) return '-';
    const [first = ''] = /[\p{L}-]*$/u.exec(withoutHyphen(end)) ?? [];
    const [second = ''] = /^\p{L}+(?:-\p{L}+)*/u.exec(start) ?? [];
    if (/^\p{Ll}/u.test(second)) return this.isOne(first, second) ? '' : '-';
    // In capitals names look like words: only what is surely one counts.
    const isCapitals = /\p{Lu}{2}$/u.test(first) && /^\p{Lu}{2}/u.test(second) && !/\p{Ll}/u.test(first + second);
    return isCapitals && this.isOne(first.toLowerCase(), second.toLowerCase(), false) ? '' : '-';
  }

  /** Whether a word that was too long for its line goes on in the next one, without a hyphen. */
  isBroken(before: string, after: string): boolean {
    const [first = ''] = /\p{L}*$/u.exec(plain(before.slice(-LONGEST))) ?? [];
    const [second = ''] = /^\p{Ll}+/u.exec(plain(after.slice(0, LONGEST))) ?? [];
    return !!first && !!second && this.isOne(first, second, false);
  }

  /** The lines of a text that flows on. */
  join(before: string, after: string): string {
    if (!endsInHalf(before)) return `${before}${isNumberParted(before, after) ? '' : ' '}${after}`;
    return withoutHyphen(before) + this.jointOf(before, after) + after;
  }

  private isOne(first: string, second: string, mayGuess = true): boolean {
    const [compound, joined] = [`${first}-${second}`, first + second];
    this.words ??= wholeWords(this.linesOf());
    const { words } = this;
    if (words.has(compound.toLowerCase())) return false;
    if (words.has(joined.toLowerCase())) return true;
    if (VERB_AND_SUBJECT.test(`${first}/${second}`)) return false;
    if (isListed(compound)) return false;
    if (isListed(joined)) return true;
    // Of a longer compound, only what meets there may have been parted: "sous-rédac-/teur", "PDF-For-/mat".
    const [last = '', next = ''] = [first.split('-').at(-1), second.split('-')[0]];
    const isLonger = last !== first || next !== second;
    const isHalf = last === first || last.length >= SHORTEST || /^\p{Lu}/u.test(last);
    if (isLonger && isHalf && isListed(last + next)) return true;
    if (!mayGuess) return false;
    this.isListedLanguage ??= areListed(words);
    if (!this.isListedLanguage) return !looksCompound(first, second, words);
    return ['und', 'der', 'ist'].some(word => words.has(word)) && isGermanCompound(first, second);
  }
}

function areListed(words: ReadonlySet<string>) {
  const some = [...words].filter(word => word.length >= SHORTEST).slice(0, ENOUGH_WORDS);
  return wordList() !== undefined && some.filter(isKnown).length >= LEAST_KNOWN * some.length;
}

const isListed = (word: string) => word.length >= SHORTEST && wordList()?.has(word) === true;

/** In a language of which there is no list, most hyphens part syllables. */
const looksCompound = (first: string, second: string, words: ReadonlySet<string>) =>
  COMPOUND.test(second) ||
  LINK.test(second) ||
  [first, second].every(part => part.length >= SHORTEST && words.has(part.toLowerCase()));

/** German makes words of words: "Verwaltungs-/gericht", but "deutsch-/französisch". */
function isGermanCompound(first: string, second: string) {
  const areWords = [first, second].every(part => wordList()?.has(part));
  return !(areWords && /^\p{Ll}/u.test(first)) && isMadeOfWords(first + second);
}

function isMadeOfWords(word: string): boolean {
  for (let end = word.length - SHORTEST_PART; end >= SHORTEST_PART; end--) {
    const [start, rest] = [word.slice(0, end), word.slice(end)];
    if ((isPart(start) || isPart(start.replace(/s$/, ''))) && (isPart(rest) || isMadeOfWords(rest))) return true;
  }
  return false;
}

const isPart = (text: string) => text.length >= SHORTEST_PART && isKnown(text);

/** Names and German nouns are listed with their capital. */
const isKnown = (word: string) => wordList()?.has(word.charAt(0).toUpperCase() + word.slice(1)) === true;
