// Lines of Arabic or Hebrew text.
import { type FontPiece, fontPieces, isRightToLeft } from './fontPieces';

/** By its first letter, as the box does in which it is typed. */
export const isTypedFromRight = (line: string) => isRightToLeft(/\p{L}/u.exec(line)?.[0] ?? '');

/** The pieces of a line from left to right, whichever way it reads. */
export const seenPieces = (line: string): FontPiece[] =>
  isTypedFromRight(line) ? fromRightToLeft(fontPieces(line)) : fontPieces(line);

/** The pieces of such a line from left to right, as they are drawn. */
export const fromRightToLeft = <Piece extends FontPiece>(pieces: readonly Piece[]): Piece[] =>
  pieces.toReversed().map(piece => ({ ...piece, text: turnSigns(piece) }));

/** Brackets turn, and the signs around words that read from left to right change sides. */
const turnSigns = ({ text, foreign }: FontPiece) =>
  foreign ? text : text.replace(WITH_SIDES, (_, left, words, right) => turnAround(right) + words + turnAround(left));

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
