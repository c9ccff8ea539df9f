import { DestResolver, destOf } from '../links/destinations';
import { outlineNodes } from '../links/outlineTree';
import { setEntry, textAt } from '../pdf/objects';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import { hexText } from '../pdf/textString';
import type { PageText, ShownItem, TextCell } from '../text/pageText';

const [FIRST_PLAIN, LAST_PLAIN] = [0x21, 0x7e];

/** In place of removed words, however long they were. */
export const GONE = '█████';

/** The words in a text that have to go, as they stand there. */
export type FindWords = (text: string) => readonly string[];

export function withoutWords(text: string, find: FindWords): string {
  const words = find(text);
  const left = words.reduce((left, word) => left.replaceAll(word, GONE), text);
  return words.length && find(left).length ? GONE : left;
}

/** What a redacted page has said, in small letters without spaces, and the places there of what is gone, by UTF-16 units. */
export interface SilencedText {
  letters: string;
  gone: ReadonlySet<number>;
}

export function silencedText({ runs }: PageText, removed: ReadonlySet<ShownItem>): SilencedText {
  const glyphs = new Set(Array.from(removed, ({ glyph }) => glyph));
  const losing = new Set(Array.from(removed, ({ run }) => run));
  const parts: string[] = [];
  const gone = new Set<number>();
  let length = 0;
  function add(letters: string) {
    parts.push(letters);
    length += letters.length;
  }
  for (const { key, cells } of runs) {
    // Nearly all of a page stays.
    const plain = losing.has(key) ? undefined : plainLetters(cells);
    if (plain !== undefined) {
      add(plain);
      continue;
    }
    for (const { text, glyph } of cells) {
      const letters = lettersOf(text);
      if (glyph && glyphs.has(glyph)) for (let at = 0; at < letters.length; at++) gone.add(length + at);
      add(letters);
    }
  }
  return { letters: small(parts.join('')), gone };
}

/** Nothing for what may be written in other ways. */
function plainLetters(cells: readonly TextCell[]): string | undefined {
  let letters = '';
  for (const { text } of cells) {
    if (text === ' ') continue;
    for (let at = 0; at < text.length; at++) {
      const unit = text.charCodeAt(at);
      if (unit < FIRST_PLAIN || unit > LAST_PLAIN) return undefined;
    }
    letters += text;
  }
  return letters;
}

/** Pages often show their titles in capitals. All letters keep their places. */
function small(text: string) {
  const letters = text.toLowerCase();
  return letters.length === text.length ? letters : text;
}

const lettersOf = (text: string) => (/^[!-~]$/.test(text) ? text : text.normalize('NFKC').replace(/\s/g, ''));

/** Tells of each letter whether the page has lost it. None is where the page still shows them all; nothing if it never did. */
function lostOf(title: string, { letters, gone }: SilencedText): boolean[] | undefined {
  const wanted = small(title);
  let lost: boolean[] | undefined;
  for (let at = letters.indexOf(wanted); wanted && at >= 0; at = letters.indexOf(wanted, at + 1)) {
    lost = Array.from({ length: wanted.length }, (_, rank) => gone.has(at + rank));
    if (!lost.includes(true)) return lost;
  }
  return lost;
}

/** The same for one that the page shows in several pieces. */
function lostOfWords(title: string, text: SilencedText): boolean[] | undefined {
  const parts = title.normalize('NFKC').match(WORD_OR_SIGN) ?? [];
  const lost = parts.map(part => (TELLS.test(part) ? lostOf(part, text) : kept(part)));
  if (!lost.every(part => part !== undefined)) return undefined;
  const isLost = (index: number) => !!lost[index]?.includes(true);
  return lost.flatMap((part, index) => {
    const said = parts[index] as string;
    return RANK.test(said) && !isLost(index - 1) && !isLost(index + 1) ? kept(said) : part;
  });
}

const kept = (part: string) => Array<boolean>(part.length).fill(false);

/** The number of a chapter or file: the page may have lost its digits in an account number. */
const RANK = /^\d{1,2}$/;

const WORD_OR_SIGN = /[\p{L}\p{M}\p{N}]+|[^\p{L}\p{M}\p{N}\s]+/gu;
const TELLS = /[\p{L}\p{N}]/u;

/** A title without the words that its page has lost. What the page still shows somewhere stays as it is. */
export function silencedTitle(title: string, text: SilencedText): string {
  const lost = lostOf(lettersOf(title), text) ?? lostOfWords(title, text);
  if (!lost?.includes(true)) return title;

  let left = '';
  let rank = 0;
  for (const character of title.normalize('NFKC').split('')) {
    const isGone = /\s/.test(character) ? left.endsWith(GONE) && lost[rank] === true : lost[rank++] === true;
    if (!isGone) left += character;
    else if (!left.endsWith(GONE)) left += GONE;
  }
  return left;
}

/** A bookmark mostly repeats the heading to which it leads: it loses the same words. */
export function silenceBookmarks(out: PDFDocument, texts: ReadonlyMap<PDFPage, SilencedText>) {
  if (texts.size === 0) return;
  const resolver = new DestResolver(out);
  for (const { dict } of outlineNodes(out)) {
    const page = out.getPages()[resolver.resolve(destOf(dict))?.pageIndex ?? -1];
    const text = page && texts.get(page);
    const title = textAt(dict, 'Title');
    const silenced = text && title && silencedTitle(title, text);
    if (silenced && silenced !== title) setEntry(dict, 'Title', hexText(silenced));
  }
}
