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
