import { boundsOf, moveAlong, type Point, type Rect } from '../../geometry/geometry';
import { isVisible } from '../fragmentStyle';
import type { FragmentStyle, PlacedGlyph } from '../pageText';
import { letterShape } from './letterShape';

/** A parallelogram: one corner, and the two sides that begin there. */
export interface Ink {
  corner: Point;
  along: Point;
  up: Point;
}

/** Some fonts tell how far their lines lie apart, which is more than any letter needs. In thousandths of the font size. */
const [DEEPEST, HIGHEST] = [-250, 900];

/** Where a glyph shows, as far as its text tells; all of its box when it shows nothing. */
export function inkOfGlyph({ text, place, advance, width }: PlacedGlyph, style: FragmentStyle): Ink {
  const { u, n, fs, font } = style;
  const isSeen = isVisible(style) && !font.vertical;
  const shape = isSeen ? letterShape(text) : undefined;
  const { below, above, side } = shape ?? {
    below: (isSeen ? Math.max(font.descent, DEEPEST) : font.descent) / 1000,
    above: (isSeen ? Math.min(font.ascent, HIGHEST) : font.ascent) / 1000,
    side: 0,
  };
  const length = shape ? width : Math.abs(advance) > Math.abs(width) ? advance : width;
  // What doesn't move the pen is an accent on the letter before, or a letter whose width the file doesn't know.
  const [from, to] = length
    ? [side * length, (1 - side) * length]
    : /^\p{M}/u.test(text)
      ? [-0.5 * fs, 0]
      : [0, 0.5 * fs];
  return {
    corner: moveAlong(moveAlong(place, u, from), n, below * fs),
    along: [u[0] * (to - from), u[1] * (to - from)],
    up: [n[0] * (above - below) * fs, n[1] * (above - below) * fs],
  };
}

export function boundsOfInk({ corner, along, up }: Ink): Rect {
  const end = moveAlong(corner, along, 1);
  return boundsOf([corner, end, moveAlong(corner, up, 1), moveAlong(end, up, 1)]);
}

export const inkOfBox = ([left, bottom, right, top]: Rect): Ink => ({
  corner: [left, bottom],
  along: [right - left, 0],
  up: [0, top - bottom],
});
