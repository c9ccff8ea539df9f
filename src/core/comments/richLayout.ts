import { drawnText, type FontPiece, fontPieces, pieceWidth } from '../pdfFonts/fontPieces';
import { standardFont } from '../pdfFonts/standardFonts';
import type { Callout, CommentFont, FreeText, RichTextRun } from './annotation';
import { normalizeRuns, type RunStyle, runFont, runRise, runSize, runStyle, sameRunStyle } from './richText';

/** A stretch of a line in one style, which one font draws. */
export interface RichSegment extends RunStyle, FontPiece {
  /** In points, as all lengths here. */
  width: number;
  /** That it is drawn at. */
  size: number;
  /** Above the baseline. */
  rise: number;
}

export interface RichLine {
  segments: RichSegment[];
  width: number;
  /** It ends its paragraph. */
  last?: true;
}

type Font = CommentFont | null | undefined;

/** The width of a text in the style of a segment. */
export const widthInSegment = (text: string, segment: Omit<RichSegment, 'text' | 'width'>, font: Font) =>
  pieceWidth({ ...segment, text }, standardFont(runFont(font, segment)), segment.size);

/** In lines that end at line feeds, and also where a word would go beyond the width. */
export function layoutRich(
  runs: readonly RichTextRun[],
  fontSize: number,
  font?: Font,
  maxWidth = Infinity,
): RichLine[] {
  const lines: RichLine[] = [];
  let line: RichLine = { segments: [], width: 0 };
  /** More than one segment where its formatting changes midway. */
  let word: RichSegment[] = [];

  const endLine = (last?: true) => {
    lines.push({ ...withoutEndSpaces(line, font), ...(last && { last }) });
    line = { segments: [], width: 0 };
  };
  const isFull = (width: number) => line.segments.length > 0 && line.width + width > maxWidth;
  const endWord = () => {
    const width = widthOf(word);
    if (isFull(width)) endLine();
    if (width <= maxWidth) for (const segment of word) addTo(line, segment);
    else {
      for (const letter of word.flatMap(segment => lettersOf(segment, font))) {
        if (isFull(letter.width)) endLine();
        addTo(line, letter);
      }
    }
    word = [];
  };

  for (const run of normalizeRuns(runs)) {
    const style = { ...runStyle(run), size: runSize(fontSize, run), rise: runRise(fontSize, run) };
    for (const [index, text] of drawnText(run.text).split('\n').entries()) {
      if (index > 0) {
        endWord();
        endLine(true);
      }
      for (const segment of wordsOf(text, style, font)) {
        if (!segment.text.startsWith(' ')) {
          word.push(segment);
          continue;
        }
        endWord();
        if (line.segments.length > 0 || maxWidth === Infinity) addTo(line, segment);
      }
    }
  }
  endWord();
  endLine(true);
  return lines;
}

/** Words, and the runs of spaces between them. */
const wordsOf = (line: string, style: Omit<RichSegment, 'text' | 'width'>, font: Font): RichSegment[] =>
  fontPieces(line).flatMap(piece =>
    (piece.text.match(/ +|[^ ]+/g) ?? []).map(text => {
      const segment = { ...style, ...piece, text };
      return { ...segment, width: widthInSegment(text, segment, font) };
    }),
  );

const characters = new Intl.Segmenter();

function lettersOf(segment: RichSegment, font: Font): RichSegment[] {
  const letters = segment.foreign
    ? Array.from(characters.segment(segment.text), ({ segment }) => segment)
    : [...segment.text];
  return letters.map(text => ({ ...segment, text, width: widthInSegment(text, segment, font) }));
}

function addTo(line: RichLine, segment: RichSegment) {
  const last = line.segments.at(-1);
  if (last && last.foreign === segment.foreign && sameRunStyle(last, segment)) {
    last.text += segment.text;
    last.width += segment.width;
  } else line.segments.push({ ...segment });
  line.width += segment.width;
}

/** A line of spaces alone keeps its first segment. */
function withoutEndSpaces(line: RichLine, font: Font): RichLine {
  const end = line.segments.findLastIndex((segment, index) => index === 0 || segment.text.trim());
  const segments = line.segments.slice(0, end + 1);
  const last = segments.at(-1);
  const text = last?.text.trimEnd();
  if (last && text && text !== last.text) {
    const spaces = widthInSegment(last.text.slice(text.length), last, font);
    segments[end] = { ...last, text, width: last.width - spaces };
  }
  return { segments, width: widthOf(segments) };
}

const widthOf = (segments: readonly RichSegment[]) => segments.reduce((sum, { width }) => sum + width, 0);

/** The text of a box or callout in lines. Only in a frame that the user has drawn does it wrap. */
export function textLines(comment: FreeText | Callout, frameWidth: number, inset: number): RichLine[] {
  const wraps = comment.kind === 'freetext' && comment.fixedWidth;
  const runs = comment.runs ?? [{ text: comment.contents }];
  return layoutRich(runs, comment.fontSize, comment.font, wraps ? frameWidth - 2 * inset : undefined);
}
