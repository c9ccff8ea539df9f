// Text in a standard font, with letters that no standard font has. The file embeds an installed font for these, and the
// screen takes one of its own. Both must break and place the lines alike, without loading any font: so the width of a
// foreign piece depends on its text alone, and whoever draws it stretches it to that width.
import type { StandardFonts } from '../pdf/pdflib';
import { standardTextWidth } from './standardFonts';
import { isWinAnsi, WIN_ANSI } from './winAnsi';

export interface FontPiece {
  text: string;
  /**
   * Another font draws it, stretched to exactly the width that is given for it: with SVG's `textLength` and
   * `lengthAdjust="spacingAndGlyphs"`, or PDF's `Tz`. It can read from right to left.
   */
  foreign?: true;
}

/** Characters of which nothing shows, or a hyphen where none belongs. */
const SILENT = /[\xad\u200b\u2060\ufeff]|(?!\n)\p{Cc}/gu;

/** The text as it is drawn: usual spaces and hyphens for all kinds of them, and accents in their letters. */
export const drawnText = (text: string) =>
  text
    .normalize('NFC')
    .replace(/[\u2007\u202f]/g, '\xa0')
    .replace(/[^\S\r\n\xa0\ufeff]/g, ' ')
    .replace(/[\u2010\u2011]/g, '-')
    .replace(SILENT, '');

const FOREIGN = new RegExp(`[^${WIN_ANSI}]`, 'u');
const RIGHT_TO_LEFT = '[\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc]';
export const isRightToLeft = (text: string) => new RegExp(RIGHT_TO_LEFT).test(text);

/** What one font writes: words, so that none changes its font midway, and signs with the marks that join them. */
const STRETCHES = new RegExp(
  [
    // Whoever draws it puts its words in order, so they stay together.
    `${RIGHT_TO_LEFT}+(?:(?:(?!${RIGHT_TO_LEFT})\\P{L})+${RIGHT_TO_LEFT}+)*`,
    `(?:(?!${RIGHT_TO_LEFT})\\p{L}[\\p{M}\\u200c\\u200d]*)+`,
    `(?:(?!\\p{L})[${WIN_ANSI}](?!\\p{M}))+`,
    `(?:(?!${RIGHT_TO_LEFT})(?:[^${WIN_ANSI}\\p{L}]|[${WIN_ANSI}](?=\\p{M})))+`,
  ].join('|'),
  'gu',
);
const characters = new Intl.Segmenter();

/** The letters of a text, each with the marks that join it. */
export const lettersOf = (text: string) => Array.from(characters.segment(text), ({ segment }) => segment);

const VISIBLE = /\P{Default_Ignorable_Code_Point}/u;

/** A line of drawn text, cut where its font changes. */
export function fontPieces(text: string): FontPiece[] {
  if (!FOREIGN.test(text)) return text ? [{ text }] : [];
  const pieces: FontPiece[] = [];
  for (const [stretch] of text.matchAll(STRETCHES)) {
    const isForeign = FOREIGN.test(stretch);
    const last = pieces.at(-1);
    if (isForeign && !VISIBLE.test(stretch)) continue;
    if (last && !last.foreign === !isForeign) last.text += stretch;
    else pieces.push(isForeign ? { text: stretch, foreign: true } : { text: stretch });
  }
  return pieces;
}

/** In points. */
export const pieceWidth = ({ text, foreign }: FontPiece, font: StandardFonts, size: number) =>
  foreign ? foreignWidth(text, font) * size : standardTextWidth(font, text, size);

/** Accents, and what becomes one sign with the one before. */
const JOINED = /(?<!^)(?:\p{M}|\p{Emoji_Modifier}|\u200d\p{Extended_Pictographic})|\p{Default_Ignorable_Code_Point}/gu;

function foreignWidth(text: string, font: StandardFonts) {
  let width = 0;
  for (const letter of text.replace(JOINED, '')) width += letterWidth(letter, font);
  return width;
}

/** As wide as the letter itself, an em, or a letter of the font that is about as wide. */
function letterWidth(letter: string, font: StandardFonts) {
  const plain = plainLetter(letter);
  if (plain) return standardTextWidth(font, plain, 1);
  if (EM_WIDE.test(letter)) return 1;
  return standardTextWidth(font, /[\p{Lu}\p{So}]/u.test(letter) ? 'N' : 'n', 1);
}

/** The letter without its accent, if a standard font has that. */
export function plainLetter(letter: string): string | undefined {
  const base = BASE_LETTERS[letter] ?? letter.normalize('NFD').charAt(0);
  return isWinAnsi(base) ? base : undefined;
}

/** Of letters whose stroke Unicode doesn't count as an accent. */
const BASE_LETTERS: Readonly<Record<string, string>> = {
  Ł: 'L',
  ł: 'l',
  Đ: 'D',
  đ: 'd',
  Ħ: 'H',
  ħ: 'h',
  Ŧ: 'T',
  ŧ: 't',
  ı: 'i',
};

const EM_WIDE =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Emoji_Presentation}\u2190-\u21ff\u3000-\u303f\uff01-\uff60]/u;
