// Words that were parted at the end of a line: "com-/mune" is one word, and "procès-/verbal" keeps its hyphen.
import { wordList } from './wordSource';

const WORDS = /\p{L}+(?:[-\u2010]\p{L}+)*/gu;
/** Recognised text, and that of some programs, has a space after the hyphen. */
const HALF = /\p{L}[-\u2010]\s*$/u;

/** Whether a word may go on in the next line. */
export const endsInHalf = (text: string) => HALF.test(text);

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
/** "peut-on", "habita-t-il": what such halves make together may be a word too. */
const [VERB, SUBJECT] = [/[td]$/, /^(?:t-)?(?:ils?|elles?|on)$/];
/** Shorter words are no evidence: "vat", "dit". */
const SHORTEST = 4;
/** Of a word made of others. */
const SHORTEST_PART = 3;
/** So many words tell whether their language is one of the lists'. */
const ENOUGH_WORDS = 400;

/** What follows a hyphen that belongs to the word: "peut-être", "celui-ci". No syllable looks like these. */
const COMPOUND = /^(?:être|vous|ci|là|mêmes?|moi|toi|lui|elles?|ils?|on|ce|dessus|dessous|delà|devant)(?!\p{L})/u;
/** The middle of a longer one: "Boulogne-sur-Mer", "rez-de-chaussée", "day-to-day"; but not "deman-de-t-il". */
const LINK =
  /^(?:à|aux?|des?|du|en|et|l[eè][sz]|sous|sur|am|an|der|und|and|by|for|in|of|on|the|to|up)-(?!(?:t|moi|toi|lui|leur|nous|vous|l[ae]s?|ils?|elles?|on|ce)(?!\p{L}))\p{L}/u;

/** Those of a text in small letters, without the halves at the ends and the beginnings of its lines. */
export function wholeWords(lines: Iterable<readonly string[]>): Set<string> {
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

const plain = (text: string) => text.normalize('NFC').replaceAll('\u2010', '-');

/** Tells the parted words of a text by its other words and by the program's dictionaries. In doubt the hyphen stays. */
export class PartedWords {
  private readonly list = wordList();
  private readonly isListedLanguage: boolean;
  private readonly isGerman: boolean;

  private readonly isListed = (word: string) => word.length >= SHORTEST && this.list?.has(word) === true;

  constructor(private readonly words: ReadonlySet<string>) {
    const known = [...words].filter(word => word.length >= SHORTEST).slice(0, ENOUGH_WORDS);
    this.isListedLanguage = this.list !== undefined && known.filter(this.isListed).length * 2 >= known.length;
    this.isGerman = ['und', 'der', 'ist'].some(word => words.has(word));
  }

  /** What stands between a text that ends in half a word, without that hyphen, and the next line: nothing, "-" or "- ". */
  jointOf(before: string, after: string): '' | '-' | '- ' {
    if (OTHER_WORD.test(after)) return '- ';
    const [first = ''] = /[\p{L}-]*$/u.exec(plain(before).replace(/-\s*$/, '')) ?? [];
    const [second = ''] = /^\p{L}+(?:-\p{L}+)*/u.exec(plain(after)) ?? [];
    return /^\p{Ll}/u.test(second) && this.isOne(first, second) ? '' : '-';
  }

  private isOne(first: string, second: string): boolean {
    const [compound, joined] = [`${first}-${second}`, first + second];
    if (this.words.has(compound.toLowerCase())) return false;
    if (this.words.has(joined.toLowerCase())) return true;
    if (VERB.test(first) && SUBJECT.test(second)) return false;
    if (!this.isListedLanguage) return !this.looksCompound(first, second);
    if (this.isListed(compound)) return false;
    if (this.isListed(joined)) return true;
    // Of a longer compound, only what meets there may have been parted: "sous-rédac-/teur".
    const [last = '', next = ''] = [first.split('-').at(-1), second.split('-')[0]];
    const isLonger = last !== first || next !== second;
    if (isLonger && (last === first || last.length >= SHORTEST) && this.isListed(last + next)) return true;
    return this.isGerman && this.isGermanCompound(first, second);
  }

  /** In a language of which there is no list, most hyphens part syllables. */
  private looksCompound(first: string, second: string) {
    return (
      COMPOUND.test(second) ||
      LINK.test(second) ||
      [first, second].every(part => part.length >= SHORTEST && this.words.has(part.toLowerCase()))
    );
  }

  /** German makes words of words: "Verwaltungs-/gericht", but "deutsch-/französisch". */
  private isGermanCompound(first: string, second: string) {
    const isBothWords = [first, second].every(part => this.list?.has(part));
    return !(isBothWords && /^\p{Ll}/u.test(first)) && this.isMadeOfWords(first + second);
  }

  private isMadeOfWords(word: string): boolean {
    for (let end = word.length - SHORTEST_PART; end >= SHORTEST_PART; end--) {
      const [start, rest] = [word.slice(0, end), word.slice(end)];
      if (
        (this.isPart(start) || this.isPart(start.replace(/s$/, ''))) &&
        (this.isPart(rest) || this.isMadeOfWords(rest))
      )
        return true;
    }
    return false;
  }

  /** Nouns are listed with their capital. */
  private isPart(text: string) {
    return text.length >= SHORTEST_PART && this.list?.has(text.charAt(0).toUpperCase() + text.slice(1)) === true;
  }
}
