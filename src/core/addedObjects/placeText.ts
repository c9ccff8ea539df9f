import type { Rgb } from '../geometry/color';
import { visualSize } from '../geometry/viewGeometry';
import { decorationStrokes, type TextStroke } from '../text/lines/decorationStrokes';
import { lineStartIn, scriptRise, shownSize } from '../textStyle/textStyle';
import type { AddedText } from './addedObject';
import { layoutTextObject } from './textLayout';
import { type TextRun, textRuns } from './textRuns';

/** From the upper left corner of the upright frame, y downwards, in points. */
export interface PlacedObjectText {
  runs: readonly RunInLine[];
  strokes: readonly ObjectStroke[];
}

export interface PlacedRun extends TextRun {
  x: number;
  /** The text's own baseline, which is not the line's for a raised or lowered one. */
  y: number;
  /** The size that is drawn. */
  size: number;
}

interface RunInLine extends PlacedRun {
  /** From 0. */
  line: number;
}

export interface ObjectStroke extends TextStroke {
  color: Rgb;
}

/** An added text as the screen and the file draw it, without kerning. Its faces must be loaded: see `loadFaces`. */
export function placeText({ rect, rotation, text, style, spans }: AddedText): PlacedObjectText {
  const frame = visualSize(rect, rotation);
  const runs: RunInLine[] = [];
  const strokes: ObjectStroke[] = [];
  for (const [line, { pieces, width, baseline }] of layoutTextObject(text, style, spans).lines.entries()) {
    const start = lineStartIn(frame.width, width, style.align);
    for (const piece of pieces) {
      const y = baseline - scriptRise(piece.style);
      let x = start + piece.x;
      for (const { dy, width, dash } of decorationStrokes(shownSize(piece.style), piece.style)) {
        if (piece.width) strokes.push({ x, y: y - dy, length: piece.width, width, dash, color: piece.style.color });
      }
      for (const run of textRuns(piece.text, piece.style)) {
        if (run.text.trim()) runs.push({ ...run, x, y, size: shownSize(run.style), line });
        x += run.width;
      }
    }
  }
  return { runs, strokes };
}
