/** Red, green, blue and alpha for each point, row by row, as a canvas gives them: colours are not premultiplied. */
export type Pixels = Uint8ClampedArray;

/** Each part from 0 to 255. */
export type Color = readonly [red: number, green: number, blue: number];

/** By so much two drawings of one thing may differ. */
export const TOLERANCE = 8;

/** For the loops over millions of points, whose indices are within their arrays. */
export const at = (values: ArrayLike<number>, index: number) => values[index] as number;

/** "#rgb", "#rrggbb", "rgb(…)" or "rgba(…)"; null for anything else. */
export function parseColor(text: string): Color | null {
  const plain = text.trim().toLowerCase();
  const hex = /^#(?:([\da-f]{2})([\da-f]{2})([\da-f]{2})|([\da-f])([\da-f])([\da-f]))$/.exec(plain);
  const [r, g, b] = hex
    ? hex.slice(1).flatMap(digits => (digits ? Number.parseInt(digits.padEnd(2, digits), 16) : []))
    : (/^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)/.exec(plain) ?? [])
        .slice(1)
        .map(number => Math.min(Math.round(Number(number)), 255));
  return r === undefined || g === undefined || b === undefined || Number.isNaN(r + g + b) ? null : [r, g, b];
}

export const lightness = (r: number, g: number, b: number) => 0.2126 * r + 0.7152 * g + 0.0722 * b;

/** For each point the largest value of the square around it. */
export function neighbourMax(values: Uint8Array, width: number, height: number, radius = 2): Uint8Array {
  /** Most points of a layer are empty: each of the others hands its value to its neighbours along one axis. */
  function spread(from: Uint8Array, step: number, length: number) {
    const to = new Uint8Array(from.length);
    for (let point = 0; point < from.length; point++) {
      const value = at(from, point);
      if (!value) continue;
      const place = Math.floor(point / step) % length;
      for (let k = Math.max(-radius, -place); k <= Math.min(radius, length - 1 - place); k++) {
        if (at(to, point + k * step) < value) to[point + k * step] = value;
      }
    }
    return to;
  }
  return spread(spread(values, 1, width), width, height);
}
