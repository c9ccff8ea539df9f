import type { Size } from '../geometry/geometry';
import { styleAt } from '../textStyle/textSpans';
import { FRAME_PADDING, type TextSpan, type TextStyle, textLineHeight } from '../textStyle/textStyle';
import { textWidth } from './textRuns';

/** An added text in lines, with the size of the frame that just holds it. All in points. */
export interface TextLayout extends Size {
  lines: LayoutLine[];
}

export interface LayoutLine {
  /** None in an empty line. */
  pieces: LayoutPiece[];
  width: number;
  /** Down from the top of the frame. */
  baseline: number;
  /** The largest size in the line, and at least the object's. */
  size: number;
}

/** A stretch of a line in one style. */
export interface LayoutPiece {
  text: string;
  style: TextStyle;
  /** From the start of the line, which `lineStartIn` places in the frame. */
  x: number;
  width: number;
}

/** So that the frame of an empty text can still be seen and picked. */
const MIN_TEXT_WIDTH = 10;
/** From the top of a line to its baseline, as a part of its size. */
const ASCENT = 0.8;

/** Lines end at line feeds only. Where spans overlap, the last of the list alone counts. */
export function layoutTextObject(text: string, style: TextStyle, spans: readonly TextSpan[] = []): TextLayout {
  const lines: LayoutLine[] = [];
  let widest = MIN_TEXT_WIDTH;
  let top = FRAME_PADDING;
  let start = 0;
  for (const { length } of text.split('\n')) {
    const pieces = piecesBetween(start, start + length, text, style, spans);
    const width = pieces.reduce((sum, piece) => sum + piece.width, 0);
    const size = pieces.reduce((largest, piece) => Math.max(largest, piece.style.size), style.size);
    lines.push({ pieces, width, size, baseline: top + ASCENT * size });
    widest = Math.max(widest, width);
    top += size * textLineHeight(style);
    start += length + 1;
  }
  return { lines, width: widest + 2 * FRAME_PADDING, height: top + FRAME_PADDING };
}

function piecesBetween(start: number, end: number, text: string, base: TextStyle, spans: readonly TextSpan[]) {
  const edges = new Set([...spans.flatMap(span => [span.start, span.end]), end]);
  const cuts = [...edges].filter(edge => edge > start && edge <= end).sort((a, b) => a - b);
  const pieces: LayoutPiece[] = [];
  let from = start;
  let x = 0;
  for (const to of cuts) {
    const style = { ...base, ...styleAt(spans, from) };
    const part = text.slice(from, to);
    const width = textWidth(part, style);
    pieces.push({ text: part, style, x, width });
    from = to;
    x += width;
  }
  return pieces;
}

/**
 * The text with a line feed for the space before each word that would reach further than this, in points from the left of
 * the frame. It stays as long as it was.
 */
export function wrapText(text: string, style: TextStyle, spans: readonly TextSpan[] = [], reach: number): string {
  let wrapped = text;
  let start = 0;
  for (const { 0: word, index } of text.matchAll(/[^ \n]+/g)) {
    start = Math.max(start, text.lastIndexOf('\n', index) + 1);
    const pieces = piecesBetween(start, index + word.length, text, style, spans);
    const width = pieces.reduce((sum, piece) => sum + piece.width, 0);
    if (width + 2 * FRAME_PADDING <= reach || index === start) continue;
    wrapped = `${wrapped.slice(0, index - 1)}\n${wrapped.slice(index)}`;
    start = index;
  }
  return wrapped;
}

/** The size of the frame that just holds a text. */
export function textBlockSize(text: string, style: TextStyle, spans?: readonly TextSpan[]): Size {
  const { width, height } = layoutTextObject(text, style, spans);
  return { width, height };
}
