// Lines of Arabic or Hebrew text.
import { type FontPiece, isRightToLeft } from '../pdfFonts/fontPieces';

/** As its first letter does. */
export const readsFromRight = (line: string) => isRightToLeft(/\p{L}/u.exec(line)?.[0] ?? '');

/** The pieces of such a line from left to right, as they are drawn. */
export const fromRightToLeft = (pieces: readonly FontPiece[]): FontPiece[] => pieces.toReversed().map(turnSigns);

/** Brackets turn, and the signs around words that read from left to right change sides. */
const turnSigns = ({ text, foreign }: FontPiece): FontPiece =>
  foreign
    ? { text: turn(text), foreign }
    : { text: text.replace(WITH_SIDES, (_, left, words, right) => turnAround(right) + words + turnAround(left)) };

const WITH_SIDES = /^([^\p{L}\p{N}]*)(.*?)([^\p{L}\p{N}]*)$/su;
const TURNED: Readonly<Record<string, string>> = {
  '(': ')',
  ')': '(',
  '[': ']',
  ']': '[',
  '{': '}',
  '}': '{',
  '<': '>',
  '>': '<',
  '«': '»',
  '»': '«',
};
const turn = (text: string) => text.replace(/[()[\]{}<>«»]/g, sign => TURNED[sign] ?? sign);
const turnAround = (signs: string) => turn([...signs].reverse().join(''));
