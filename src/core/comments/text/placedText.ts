import { visualSize } from '../../geometry/viewGeometry';
import type { FontPiece } from '../../pdfFonts/fontPieces';
import { decorationStrokes, type TextStroke } from '../../text/lines/decorationStrokes';
import { decorationSpans, placeLine } from '../../text/lines/paragraphLayout';
import type { Callout, CommentFont, FreeText } from '../annotation';
import { textLines, widthLike } from './richLayout';
import { commentLineHeight, textInset } from './textFrame';

/** From the upper left corner of the upright frame, y downwards, in points. */
export interface PlacedText {
  pieces: PlacedPiece[];
  /** In the colour of the text. */
  strokes: TextStroke[];
}

export interface PlacedPiece extends FontPiece {
  x: number;
  /** The text's own baseline, which is not the line's for a raised or lowered one. */
  y: number;
  width: number;
  size: number;
  font: Required<CommentFont>;
}

/** The text of a box or callout as the screen and the file draw it. Spaces stay as they are, and without kerning. */
export function placedText(comment: FreeText | Callout): PlacedText {
  const { rect, rotation, fontSize, text } = comment;
  const inset = textInset(comment);
  const frameWidth = visualSize(rect, rotation).width;
  const pieces: PlacedPiece[] = [];
  const strokes: TextStroke[] = [];
  for (const [index, line] of textLines(comment, frameWidth, inset).entries()) {
    const baseline = inset + fontSize * (0.8 + index * commentLineHeight(text));
    const placed = placeLine(line, frameWidth - 2 * inset, text?.align, (part, segment) => widthLike(segment, part));
    for (const { segment, text, x, width } of placed) {
      const { font, size, rise, foreign } = segment;
      const place = { x: inset + x, y: baseline - rise, width, size };
      if (text.trim()) pieces.push({ text, ...place, font, ...(foreign && { foreign }) });
    }
    for (const { segment, x, width } of decorationSpans(placed)) {
      const { size, rise } = segment;
      const style = {
        underline: text?.underline || segment.underline,
        underlineStyle: text?.underlineStyle,
        strike: text?.strike || segment.strike,
      };
      for (const { dy, width: thickness, dash } of decorationStrokes(size, style)) {
        strokes.push({ x: inset + x, y: baseline - rise - dy, length: width, width: thickness, dash });
      }
    }
  }
  return { pieces, strokes };
}
