import { moveAlong, type Point } from '../../geometry/geometry';
import type { FragmentStyle, PlacedGlyph, TextCell } from '../pageText';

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

/** Where the pen stands after a glyph. */
export const glyphEnd = (glyph: PlacedGlyph, style: FragmentStyle): Point =>
  moveAlong(glyph.origin, style.u, glyph.advance);
