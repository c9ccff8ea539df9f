// How the text of an answer fits into its field: in files, and in the controls over the page.
import type { Rect } from '../../geometry/geometry';
import type { FieldFacts, FieldStyle } from '../formWidget';
import type { FieldFrame } from './fieldFrame';
import type { FontHeights } from './fontHeights';

/** Between these, in points, the text of several lines fits itself to its field. */
export const [SMALLEST, LARGEST] = [4, 12];

export const widthOf = ([x1, , x2]: Rect) => x2 - x1;
export const heightOf = ([, y1, , y2]: Rect) => y2 - y1;

/** The first character whose width a file's font tells. */
const FIRST_LETTER = 32;

/** In the font of the file, as a part of the text size; 0 or undefined where that doesn't tell. */
export const ownWidth = (widths: FieldStyle['widths'], letter: string) => widths?.[letter.charCodeAt(0) - FIRST_LETTER];

/** The height of one, as a part of the text size. */
const ACCENT = 0.22;
const ACCENTED_CAPITAL = /\p{Lu}\p{M}/u;

/** The size of a line that is as large as its field allows. `width` is that of the text at a size of one point. */
export function fittingSize(
  text: string,
  { room, inside }: Pick<FieldFrame, 'room' | 'inside'>,
  { capital, descent }: Pick<FontHeights, 'capital' | 'descent'>,
  width: number,
) {
  const byHeight = Math.min(
    heightOf(room) / (capital + descent),
    ACCENTED_CAPITAL.test(text.normalize('NFD')) ? heightOf(inside) / (capital + 2 * ACCENT) : Infinity,
  );
  return Math.max(width > 0 ? Math.min(byHeight, widthOf(room) / width) : byHeight, 1);
}

/** The cell of a comb in which a text begins. */
export function firstCell(text: string, { align, maxLen }: Pick<FieldFacts, 'align' | 'maxLen'>) {
  const free = Math.max(maxLen - [...text].length, 0);
  return align === 'right' ? free : align === 'center' ? Math.floor(free / 2) : 0;
}
