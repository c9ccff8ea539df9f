import type { RasterImage } from '../pictures/rasterImage';
import { type CellGrid, gridOf, sumAround } from './cells';

/** Each part from 0 to 255. */
export type PixelColor = readonly [red: number, green: number, blue: number];

const MOST_COLORS = 8;
/** By the sum of red, green and blue: the dark middle of a stroke tells its colour. */
const WEIGHTS = Float32Array.from({ length: 766 }, (_, sum) => (1 - sum / 768) ** 6);
/** A short mark of a pen has as many cells. */
const LEAST_CELLS = 40;
/** From the line between paper and an ink: what is as close to it is that ink, be it thin or blurred. */
const SAME_INK = 30;

const at = (values: { readonly [index: number]: number }, index: number) => values[index] as number;

/**
 * The colours of the inks on a page, the most frequent first. In `ink` each pixel gets the number of its colour, from 1 on.
 */
export function findColors(page: RasterImage, ink: Uint8Array, paper: PixelColor): PixelColor[] {
  const grid = gridOf(page, 4);
  const cellColors = colorsOfCells(page, ink, grid, paper);
  const colors = mainColors(Array.from(cellColors.values(), ({ main }) => main));
  const own = new Int8Array(grid.columns * grid.rows).fill(-1);
  const pale: PaleCell[] = [];
  for (const [cell, { main, seen }] of cellColors) {
    own[cell] = nearest(main, colors);
    if (seen === main) continue;
    const ink = nearest(seen, colors);
    if (ink !== own[cell]) pale.push({ cell, ink });
  }
  followPaleStrokes(grid, own, pale);
  spread(page, ink, grid, own, colors, paper);
  return colors;
}

type Sums = readonly [red: Float32Array, green: Float32Array, blue: Float32Array, weight: Float32Array];

/** The colour of the ink in each cell, or of the darker ink beside it of which it is a thin or blurred part. */
function colorsOfCells({ width, height, pixels }: RasterImage, ink: Uint8Array, grid: CellGrid, paper: PixelColor) {
  const table = () => new Float32Array(grid.columns * grid.rows);
  const [reds, greens, blues, weights]: Sums = [table(), table(), table(), table()];
  for (let y = 0, pixel = 0; y < height; y++) {
    const row = (y >> 2) * grid.columns;
    for (let x = 0; x < width; x++, pixel++) {
      if (!ink[pixel]) continue;
      const [red, green, blue] = [at(pixels, 4 * pixel), at(pixels, 4 * pixel + 1), at(pixels, 4 * pixel + 2)];
      const cell = row + (x >> 2);
      const weight = WEIGHTS[red + green + blue] as number;
      reds[cell] = at(reds, cell) + weight * red;
      greens[cell] = at(greens, cell) + weight * green;
      blues[cell] = at(blues, cell) + weight * blue;
      weights[cell] = at(weights, cell) + weight;
    }
  }
  const around = (values: Float32Array) => sumAround(grid, values, 1);
  const sumsAround: Sums = [around(reds), around(greens), around(blues), around(weights)];
  const colorAt = ([red, green, blue, weights]: Sums, cell: number): PixelColor => {
    const weight = at(weights, cell);
    return [at(red, cell) / weight, at(green, cell) / weight, at(blue, cell) / weight];
  };
  const colors = new Map<number, { main: PixelColor; seen: PixelColor }>();
  for (let cell = 0; cell < weights.length; cell++) {
    if (!weights[cell]) continue;
    const [seen, darker] = [colorAt([reds, greens, blues, weights], cell), colorAt(sumsAround, cell)];
    colors.set(cell, { main: distanceFromInk(seen, darker, paper) < SAME_INK ? darker : seen, seen });
  }
  return colors;
}

/** What looks like another ink than the darker one beside it. */
interface PaleCell {
  cell: number;
  ink: number;
}

/** A pale stroke that goes on beyond the reach of a dark one is no part of that: a pencil has crossed a line. */
function followPaleStrokes({ columns }: CellGrid, own: Int8Array, pale: readonly PaleCell[]) {
  const steps = [-columns, 0, columns].flatMap(row => [row - 1, row, row + 1]);
  for (let reach = 0; reach < 2; reach++) {
    const before = own.slice();
    for (const { cell, ink } of pale) if (steps.some(step => before[cell + step] === ink)) own[cell] = ink;
  }
}

/** How far a colour is from all that the ink can look like on this paper. */
function distanceFromInk(color: PixelColor, ink: PixelColor, paper: PixelColor): number {
  const full = [ink[0] - paper[0], ink[1] - paper[1], ink[2] - paper[2]] as const;
  const seen = [color[0] - paper[0], color[1] - paper[1], color[2] - paper[2]] as const;
  const length = full[0] ** 2 + full[1] ** 2 + full[2] ** 2;
  const share = Math.min((full[0] * seen[0] + full[1] * seen[1] + full[2] * seen[2]) / (length || 1), 1);
  return Math.sqrt(
    (seen[0] - share * full[0]) ** 2 + (seen[1] - share * full[1]) ** 2 + (seen[2] - share * full[2]) ** 2,
  );
}

const levelOf = ([red, green, blue]: PixelColor) => (299 * red + 587 * green + 114 * blue) / 1000;

/** Below 1 for what one pen or printer leaves: its strokes differ in strength, and little in hue. */
function difference(color: PixelColor, other: PixelColor) {
  const [level, otherLevel] = [levelOf(color), levelOf(other)];
  const [red, blue] = [color[0] - level - other[0] + otherLevel, color[2] - level - other[2] + otherLevel];
  return Math.max(Math.abs(level - otherLevel) / 70, Math.sqrt(red ** 2 + blue ** 2) / 45);
}

function nearest(color: PixelColor, colors: readonly PixelColor[]): number {
  let [best, least] = [0, Number.POSITIVE_INFINITY];
  for (const [index, other] of colors.entries()) {
    const far = difference(color, other);
    if (far < least) [best, least] = [index, far];
  }
  return best;
}

interface Group {
  count: number;
  color: PixelColor;
}

const join = (a: Group, b: Group): Group => {
  const count = a.count + b.count;
  const part = (index: 0 | 1 | 2) => (a.color[index] * a.count + b.color[index] * b.count) / count;
  return { count, color: [part(0), part(1), part(2)] };
};

function mainColors(cellColors: Iterable<PixelColor>): PixelColor[] {
  const groups = new Map<number, Group>();
  for (const color of cellColors) {
    const key = ((color[0] >> 4) << 8) | ((color[1] >> 4) << 4) | (color[2] >> 4);
    const group = groups.get(key);
    groups.set(key, group ? join(group, { count: 1, color }) : { count: 1, color });
  }
  let left = [...groups.values()].sort((a, b) => b.count - a.count);
  const colors: Group[] = [];
  while (left[0] && colors.length < MOST_COLORS) {
    const { color: first } = left[0];
    const same = new Set(left.filter(({ color }) => difference(color, first) < 1));
    left = left.filter(group => !same.has(group));
    const whole = [...same].reduce(join);
    if (whole.count >= LEAST_CELLS || !colors.length) colors.push(whole);
  }
  return colors.map(({ color }) => color);
}

/** Where several inks meet, each pixel goes to the one that it can be a part of. */
function spread(
  { width, height, pixels }: RasterImage,
  ink: Uint8Array,
  { columns, rows }: CellGrid,
  own: Int8Array,
  colors: readonly PixelColor[],
  paper: PixelColor,
) {
  const byDarkness = colors
    .map((_, index) => index)
    .sort((a, b) => levelOf(colors[a] as PixelColor) - levelOf(colors[b] as PixelColor));
  /** What fits several inks is that of its cell, or else the darkest. */
  function inkOf(pixel: number, main: number, near: number) {
    const color = [at(pixels, 4 * pixel), at(pixels, 4 * pixel + 1), at(pixels, 4 * pixel + 2)] as const;
    const distance = (index: number) =>
      Math.max(distanceFromInk(color, colors[index] as PixelColor, paper), SAME_INK / 2);
    let [best, least] = [main, distance(main)];
    for (const index of byDarkness) {
      if (!(near & (1 << index))) continue;
      const far = distance(index);
      if (far < least) [best, least] = [index, far];
    }
    return best;
  }
  for (let row = 0, cell = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++, cell++) {
      const main = own[cell] as number;
      if (main < 0) continue;
      let near = 0;
      for (let y = Math.max(row - 1, 0); y <= Math.min(row + 1, rows - 1); y++) {
        for (let x = Math.max(column - 1, 0); x <= Math.min(column + 1, columns - 1); x++) {
          const other = own[y * columns + x] as number;
          if (other >= 0) near |= 1 << other;
        }
      }
      const isAlone = near === 1 << main;
      for (let y = 4 * row; y < Math.min(4 * row + 4, height); y++) {
        for (let x = 4 * column; x < Math.min(4 * column + 4, width); x++) {
          const pixel = y * width + x;
          if (ink[pixel]) ink[pixel] = 1 + (isAlone ? main : inkOf(pixel, main, near));
        }
      }
    }
  }
}
