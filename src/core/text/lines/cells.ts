import { moveAlong, type Point, vectorBetween } from '../../geometry/geometry';
import type { FragmentStyle, PlacedGlyph, TextCell, TextFragment } from '../pageText';

/** A gap is a space from this share of the font size on. */
export const SPACE_GAP = 0.15;
/** A step back by more than this share is no kerning any more. */
export const STEP_BACK = -0.4;

export const isBlank = (text: string) => text.trim() === '';

export const lineText = (cells: readonly TextCell[]) => cells.reduce((text, cell) => text + cell.text, '');

/** The last text that is not empty. */
const lastShown = (cells: readonly TextCell[]) => cells.findLast(cell => cell.text !== '')?.text ?? '';

/** Whether a gap between the cells and the next text has to be told by a space. */
export const needsSpace = (cells: readonly TextCell[], next: string) => !isBlank(next) && !isBlank(lastShown(cells));

/** Where the pen stands after a glyph, and after the gap between letters that are set apart. */
export const glyphEnd = (glyph: PlacedGlyph, style: FragmentStyle): Point =>
  moveAlong(glyph.origin, style.u, glyph.advance + style.apart);

/** In shares of the font size: programs round where they put a letter. */
const ROUNDING = 0.01;

/**
 * Whether a space is one that nobody sees, since the next glyph stands where it begins: programs that write a PDF again leave
 * such a space wherever a word may be broken. Words that were recognised may touch.
 */
export const isTakenBack = ({ glyph, run: { style } }: TextCell, next: PlacedGlyph) =>
  !!glyph &&
  style.tr !== 3 &&
  Math.abs(glyph.advance) > ROUNDING * style.fs &&
  Math.hypot(...vectorBetween(glyph.origin, next.origin)) < ROUNDING * style.fs;

/** Where the text of a fragment ends: before a space that has been taken back. */
export function endOfRun({ glyphs, cells, style }: TextFragment): Point {
  const last = glyphs[glyphs.length - 1] as PlacedGlyph;
  return cells[cells.length - 1]?.text === '' && last.text === ' ' ? last.origin : glyphEnd(last, style);
}
