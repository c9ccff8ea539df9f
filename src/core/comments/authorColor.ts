import type { Rgb } from '../geometry/color';

/** Red, blue, green, violet, orange, teal, purple, brown: white letters can be read on each. */
const COLORS: readonly Rgb[] = [
  [0.85, 0.15, 0.1],
  [0.13, 0.4, 0.8],
  [0.15, 0.55, 0.2],
  [0.55, 0.3, 0.8],
  [0.85, 0.45, 0.05],
  [0, 0.5, 0.55],
  [0.7, 0.2, 0.5],
  [0.45, 0.35, 0.2],
];

/** The colour of an author: the same for his name in capitals, and on every computer. */
export function authorColor(name: string): Rgb {
  const hash = [...name.trim().toLowerCase()].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) >>> 0, 0);
  return COLORS[hash % COLORS.length] as Rgb;
}
