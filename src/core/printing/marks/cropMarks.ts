import { dashes, pathOf, strokeColor } from '../../comments/file/contentPaths';
import { operator } from '../../content/writeContent';
import type { Point, Rect } from '../../document/geometry';
import type { Sheet } from '../sheet';
import { mm } from '../sheetFormats';
import { MARK, type MarkLines, NO_LINES, type PlacedPage } from './markLines';

const BLACK = [0, 0, 0] as const;

/**
 * Marks in the margins where the sheet is cut, and for "double" also where the bleed ends; nothing is cut at a fold.
 * `inner` adds marks in the blanks between the pages. Returns the lines that other marks have to avoid.
 */
export function drawCropMarks(
  sheet: Sheet,
  placed: readonly PlacedPage[],
  style: 'simple' | 'double',
  folds: MarkLines = NO_LINES,
  inner = false,
): MarkLines {
  return NO_LINES;
}

/** Dashed lines in the margins where a booklet is folded. `block` is the rectangle of all cells of the sheet. */
export function drawFoldMarks(sheet: Sheet, block: Rect, folds: MarkLines) {}
