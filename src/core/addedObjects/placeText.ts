import type { Rgb } from '../geometry/color';
import { visualSize } from '../geometry/viewGeometry';
import { underlineStrokes } from '../text/lines/paragraphLayout';
import { lineStartIn, scriptRise, shownSize, type TextStyle } from '../textStyle/textStyle';
import type { AddedText } from './addedObject';
import { layoutTextObject } from './textLayout';
import { type TextRun, textRuns } from './textRuns';

/** From the upper left corner of the upright frame, y downwards, in points. */
export interface PlacedObjectText {
  runs: readonly PlacedRun[];
  strokes: readonly TextStroke[];
}

export interface PlacedRun extends TextRun {
  x: number;
  /** The text's own baseline, which is not the line's for a raised or lowered one. */
  y: number;
  /** The size that is drawn. */
  size: number;
}

/** An underline or a strike-through. */
export interface TextStroke {
  x: number;
  y: number;
  length: number;
  width: number;
  /** None for a solid one. */
  dash: readonly number[];
  color: Rgb;
}

/** An added text as the screen and the file draw it, without kerning. Its faces must be loaded: see `loadFaces`. */
export function placeText({ rect, rotation, text, style, spans }: AddedText): PlacedObjectText {
  const frame = visualSize(rect, rotation);
  const runs: PlacedRun[] = [];
  const strokes: TextStroke[] = [];
  for (const { pieces, width, baseline } of layoutTextObject(text, style, spans).lines) {
    const start = lineStartIn(frame.width, width, style.align);
    for (const piece of pieces) {
      const y = baseline - scriptRise(piece.style);
      let x = start + piece.x;
      for (const { above, ...stroke } of strokesOf(piece.style)) {
        if (piece.width) strokes.push({ x, y: y - above, length: piece.width, ...stroke });
      }
      for (const run of textRuns(piece.text, piece.style)) {
        if (run.text.trim()) runs.push({ ...run, x, y, size: shownSize(run.style) });
        x += run.width;
      }
    }
  }
  return { runs, strokes };
}

function strokesOf(style: TextStyle) {
  const size = shownSize(style);
  return [
    ...(style.underline ? underlineStrokes(style.underlineStyle, size, -0.12 * size) : []),
    ...(style.strike ? underlineStrokes('single', size, 0.28 * size) : []),
  ].map(({ dy, width, dash }) => ({ above: dy, width, dash, color: style.color }));
}
