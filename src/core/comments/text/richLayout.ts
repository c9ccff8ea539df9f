import { drawnText, type FontPiece, fontPieces, lettersOf, pieceWidth } from '../../pdfFonts/fontPieces';
import { fromRightToLeft, isTypedFromRight } from '../../pdfFonts/fromRightToLeft';
import { standardFont } from '../../pdfFonts/standardFonts';
import type { Callout, CommentFont, FreeText, RichTextRun } from '../annotation';
import { normalizeRuns, type RunStyle, runFont, runRise, runSize, runStyle } from './richText';

/** How a stretch of a line looks, and which font draws it. */
interface Look extends RunStyle, Pick<FontPiece, 'foreign'> {
  font: Required<CommentFont>;
  /** The size at which the text is drawn, in points as all lengths here. */
  size: number;
  /** Above the baseline. */
  rise: number;
}

export interface RichSegment extends Look {
  text: string;
  width: number;
}

export interface RichLine {
  segments: RichSegment[];
  width: number;
  /** The line ends its paragraph. */
  last?: true;
}

/** While lines are made: at each key press, there are thousands of them. */
interface Piece {
  text: string;
  width: number;
  look: Look;
}

/** The width of a text that looks like a segment. */
export const widthLike = ({ foreign, font, size }: Look, text: string) =>
  pieceWidth({ text, foreign }, standardFont(font), size);

/** In lines that end at line feeds, and also where a word would go beyond the width. */
export function layoutRich(
  runs: readonly RichTextRun[],
  fontSize: number,
  font?: CommentFont | null,
  maxWidth = Infinity,
): RichLine[] {
  const lines: RichLine[] = [];
  let line: Piece[] = [];
  let lineWidth = 0;
  /** More than one piece where its formatting changes midway. */
  let word: Piece[] = [];

  const endLine = (last?: true) => {
    lines.push({ ...lineOf(line), ...(last && { last }) });
    line = [];
    lineWidth = 0;
  };
  const add = (piece: Piece) => {
    const end = line.at(-1);
    if (end?.look === piece.look) {
      end.text += piece.text;
      end.width += piece.width;
    } else line.push({ ...piece });
    lineWidth += piece.width;
  };
  const isFull = (width: number) => line.length > 0 && lineWidth + width > maxWidth;
  const endWord = () => {
    const width = widthOf(word);
    if (isFull(width)) endLine();
    if (width <= maxWidth) word.forEach(add);
    else {
      for (const letter of word.flatMap(parted)) {
        if (isFull(letter.width)) endLine();
        add(letter);
      }
    }
    word = [];
  };

  for (const run of normalizeRuns(runs)) {
    const look = {
      ...runStyle(run),
      font: runFont(font, run),
      size: runSize(fontSize, run),
      rise: runRise(fontSize, run),
    };
    const foreignLook: Look = { ...look, foreign: true };
    for (const [index, text] of drawnText(run.text).split('\n').entries()) {
      if (index > 0) {
        endWord();
        endLine(true);
      }
      for (const piece of wordsOf(text, look, foreignLook)) {
        if (!piece.text.startsWith(' ')) {
          word.push(piece);
          continue;
        }
        endWord();
        if (line.length > 0 || maxWidth === Infinity) add(piece);
      }
    }
  }
  endWord();
  endLine(true);
  return lines;
}

const pieceLike = (look: Look, text: string): Piece => ({ text, width: widthLike(look, text), look });

/** With the spaces between them as pieces of their own. */
const wordsOf = (line: string, look: Look, foreignLook: Look) =>
  fontPieces(line).flatMap(({ text, foreign }) =>
    (text.match(/ +|[^ ]+/g) ?? []).map(part => pieceLike(foreign ? foreignLook : look, part)),
  );

const parted = ({ text, look }: Piece) =>
  (look.foreign ? lettersOf(text) : [...text]).map(letter => pieceLike(look, letter));

/** Without the spaces at its end. A line of spaces alone keeps its first piece. */
function lineOf(pieces: readonly Piece[]): RichLine {
  const end = pieces.findLastIndex(({ text }, index) => index === 0 || text.trim());
  const segments = pieces.slice(0, end + 1).map(({ text, width, look }, index): RichSegment => {
    const shown = (index === end && text.trimEnd()) || text;
    return { ...look, text: shown, width: width - widthLike(look, text.slice(shown.length)) };
  });
  const isFromRight = isTypedFromRight(segments.map(({ text }) => text).join(''));
  return { segments: isFromRight ? fromRightToLeft(segments) : segments, width: widthOf(segments) };
}

const widthOf = (pieces: readonly { width: number }[]) => pieces.reduce((sum, { width }) => sum + width, 0);

/** The text of a box or callout in lines. Only in a frame that the user has drawn does it wrap. */
export function textLines(comment: FreeText | Callout, frameWidth: number, inset: number): RichLine[] {
  const wraps = comment.kind === 'freetext' && comment.fixedWidth;
  const runs = comment.runs ?? [{ text: comment.contents }];
  return layoutRich(runs, comment.fontSize, comment.font, wraps ? frameWidth - 2 * inset : undefined);
}
