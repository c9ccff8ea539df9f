import { hexOf, type Rgb } from '../document/color';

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

/** The same on every workstation, as "#rrggbb". */
export function participantColor(author: string) {
  const letters = [...author.trim().toLowerCase()];
  const sum = letters.reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) >>> 0, 0);
  return hexOf(COLORS[sum % COLORS.length] as Rgb);
}
