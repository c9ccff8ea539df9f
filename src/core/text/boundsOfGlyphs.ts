import type { Rect } from '../document/geometry';
import type { FragmentStyle, PlacedGlyph } from './pageText';

/**
 * The box around glyphs of one style, where they are seen: each as long as its advance, but never shorter than itself.
 * `above` and `below` are shares of the font size from the baseline upwards: the font's ascent and descent unless given.
 */
export function boundsOfGlyphs(
  glyphs: readonly PlacedGlyph[],
  { u, n, fs, font }: FragmentStyle,
  above = font.ascent / 1000,
  below = font.descent / 1000,
): Rect {
  function extent(axis: 0 | 1) {
    let low = Infinity;
    let high = -Infinity;
    for (const { place, advance, width } of glyphs) {
      low = Math.min(low, place[axis] + Math.min(0, u[axis] * advance, u[axis] * width));
      high = Math.max(high, place[axis] + Math.max(0, u[axis] * advance, u[axis] * width));
    }
    const [top, bottom] = [n[axis] * above * fs, n[axis] * below * fs];
    return { low: low + Math.min(top, bottom), high: high + Math.max(top, bottom) };
  }
  const [x, y] = [extent(0), extent(1)];
  return [x.low, y.low, x.high, y.high];
}
