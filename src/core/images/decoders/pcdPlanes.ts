/** A resolution in PhotoYCC. The two planes of colour have half its width and height. */
export interface YccPlanes {
  width: number;
  height: number;
  luma: Uint8Array;
  c1: Uint8Array;
  c2: Uint8Array;
}

const [BASE_WIDTH, BASE_HEIGHT] = [768, 512];
const BASE_OFFSET = 196608;

/** Groups of two rows of luma and one of each colour. */
export function readBase(bytes: Uint8Array): YccPlanes {
  const [width, height] = [BASE_WIDTH, BASE_HEIGHT];
  const luma = new Uint8Array(width * height);
  const [c1, c2] = [new Uint8Array(luma.length / 4), new Uint8Array(luma.length / 4)];
  for (let group = 0, at = BASE_OFFSET; group < height / 2; group++, at += 3 * width) {
    luma.set(bytes.subarray(at, at + 2 * width), 2 * group * width);
    c1.set(bytes.subarray(at + 2 * width, at + 2.5 * width), (group * width) / 2);
    c2.set(bytes.subarray(at + 2.5 * width, at + 3 * width), (group * width) / 2);
  }
  return { width, height, luma, c1, c2 };
}

export const enlarge = ({ width, height, luma, c1, c2 }: YccPlanes): YccPlanes => ({
  width: 2 * width,
  height: 2 * height,
  luma: upsample(luma, width, height),
  c1: upsample(c1, width / 2, height / 2),
  c2: upsample(c2, width / 2, height / 2),
});

/** Twice as wide and high: new values are the means of their neighbours. */
export function upsample(plane: Uint8Array, width: number, height: number): Uint8Array {
  const large = new Uint8Array(4 * plane.length);
  const row = 2 * width;
  for (let y = 0, from = 0; y < height; y++) {
    let to = 2 * y * row;
    for (let x = 0; x < width; x++, from++, to += 2) {
      const value = plane[from] as number;
      large[to] = value;
      large[to + 1] = x === width - 1 ? value : (value + (plane[from + 1] as number) + 1) >> 1;
    }
  }
  for (let y = 0; y < height - 1; y++) {
    let above = 2 * y * row;
    for (let x = 0; x < width; x++, above += 2) {
      const below = above + 2 * row;
      const sum = (large[above] as number) + (large[below] as number);
      const isLast = x === width - 1;
      large[above + row] = (sum + 1) >> 1;
      large[above + row + 1] = isLast
        ? (sum + 1) >> 1
        : (sum + (large[above + 2] as number) + (large[below + 2] as number) + 2) >> 2;
    }
  }
  large.copyWithin((2 * height - 1) * row, (2 * height - 2) * row, (2 * height - 1) * row);
  return large;
}
