/** Each part from 0 to 1. */
export type Rgb = readonly [red: number, green: number, blue: number];

export interface NamedColor {
  /** In French. */
  name: string;
  color: Rgb;
}

export const sameColor = (a: Rgb, b: Rgb) => a.every((part, index) => part === b[index]);

const byteOf = (part: number) => Math.round(Math.min(Math.max(part, 0), 1) * 255);

/** As "#rrggbb". */
export const hexOf = ([red, green, blue]: Rgb) =>
  `#${(0x1000000 + byteOf(red) * 0x10000 + byteOf(green) * 0x100 + byteOf(blue)).toString(16).slice(1)}`;

/** "#rrggbb" */
export const isHexColor = (value: unknown): value is string =>
  typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value);

/** Null for anything but "#rrggbb". */
export function colorOfHex(hex: string): Rgb | null {
  if (!isHexColor(hex)) return null;
  const part = (at: number) => Number.parseInt(hex.slice(at, at + 2), 16) / 255;
  return [part(1), part(3), part(5)];
}

/** The light of a part as screens have it (IEC 61966-2-1). */
export const decodeSrgb = (part: number) => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4);
export const encodeSrgb = (light: number) => (light <= 0.0031308 ? 12.92 * light : 1.055 * light ** (1 / 2.4) - 0.055);
