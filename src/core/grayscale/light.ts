import { clamp } from '../../shared/clamp';
import { encodeSrgb } from '../geometry/color';

/** The kinds of colours that can become grey. */
export type Colors = 'rgb' | 'cmyk' | 'lab';

interface Light {
  /** How many components a colour has. */
  count: number;
  /** How far they go. */
  most: number;
  /** The light of a colour whose components are all 0. */
  start: number;
  /** What each of the first three adds to it. A fourth one is black, which dims them together. */
  parts: readonly ((value: number) => number)[];
}

/** From 0, which is black, to 1. */
export const LIGHT: Readonly<Record<Colors, Light>> = {
  rgb: { count: 3, most: 1, start: 0, parts: [red => 0.299 * red, green => 0.587 * green, blue => 0.114 * blue] },
  cmyk: {
    count: 4,
    most: 1,
    start: 1,
    parts: [cyan => -0.3 * cyan, magenta => -0.59 * magenta, yellow => -0.11 * yellow],
  },
  // The other two parts only tell the hue.
  lab: { count: 3, most: 100, start: 0, parts: [lightOfLab, () => 0, () => 0] },
};

/** ISO 32000-1, 8.6.5.4, and then as screens have it. */
function lightOfLab(lightness: number) {
  const root = (lightness + 16) / 116;
  return encodeSrgb(root > 6 / 29 ? root ** 3 : (108 / 841) * (root - 4 / 29));
}

export function grayOf(colors: Colors, values: readonly number[]): number {
  const { start, parts, most } = LIGHT[colors];
  const [first = 0, second = 0, third = 0, black = 0] = values.map(value => clamp(value, 0, most));
  const light = [first, second, third].reduce((sum, value, index) => sum + (parts[index]?.(value) ?? 0), start);
  return clamp(light * (1 - black), 0, 1);
}

export const rgbToGray = (...rgb: [number, number, number]) => grayOf('rgb', rgb);
