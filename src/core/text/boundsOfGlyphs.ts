import type { Rect } from '../geometry/geometry';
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
  let [left, bottom, right, top] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { place, advance, width } of glyphs) {
    const [from, to] = [Math.min(0, advance, width), Math.max(0, advance, width)];
    left = Math.min(left, place[0] + Math.min(u[0] * from, u[0] * to));
    right = Math.max(right, place[0] + Math.max(u[0] * from, u[0] * to));
    bottom = Math.min(bottom, place[1] + Math.min(u[1] * from, u[1] * to));
    top = Math.max(top, place[1] + Math.max(u[1] * from, u[1] * to));
  }
  const [up, down] = [above * fs, below * fs];
  return [
    left + Math.min(n[0] * up, n[0] * down),
    bottom + Math.min(n[1] * up, n[1] * down),
    right + Math.max(n[0] * up, n[0] * down),
    top + Math.max(n[1] * up, n[1] * down),
  ];
}
