import type { RasterImage } from '../images/rasterImage';
import { aroundCells, type CellGrid, emptyCells, gridOf, sum } from './cells';

/** Each part from 0 to 255. */
export type PixelColor = readonly [red: number, green: number, blue: number];

const MOST_COLORS = 8;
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
  const colors = mainColors(cellColors);
  const own = cellColors.map(color => (color ? nearest(color, colors) : -1));
  spread(page, ink, grid, own, colors, paper);
  return colors;
}

/** The colour of the ink in each cell, or of the darker ink beside it of which it is a thin or blurred part. */
function colorsOfCells({ width, height, pixels }: RasterImage, ink: Uint8Array, grid: CellGrid, paper: PixelColor) {
  const sums = [emptyCells(grid), emptyCells(grid), emptyCells(grid), emptyCells(grid)] as const;
  for (let y = 0, pixel = 0; y < height; y++) {
    const row = (y >> 2) * grid.columns;
    for (let x = 0; x < width; x++, pixel++) {
      if (!ink[pixel]) continue;
      const [red, green, blue] = [at(pixels, 4 * pixel), at(pixels, 4 * pixel + 1), at(pixels, 4 * pixel + 2)];
      const cell = row + (x >> 2);
      // The dark middle of a stroke tells its colour.
      const weight = (1 - (red + green + blue) / 768) ** 6;
      sums[0][cell] = at(sums[0], cell) + weight * red;
      sums[1][cell] = at(sums[1], cell) + weight * green;
      sums[2][cell] = at(sums[2], cell) + weight * blue;
      sums[3][cell] = at(sums[3], cell) + weight;
    }
  }
  const around = sums.map(table => aroundCells(grid, table, 1, sum)) as unknown as typeof sums;
  const colorAt = ([red, green, blue, weights]: typeof sums, cell: number): PixelColor => {
    const weight = at(weights, cell);
    return [at(red, cell) / weight, at(green, cell) / weight, at(blue, cell) / weight];
  };
  return Array.from({ length: sums[3].length }, (_, cell) => {
    if (!sums[3][cell]) return undefined;
    const [own, main] = [colorAt(sums, cell), colorAt(around, cell)];
    return distanceFromInk(own, main, paper) < SAME_INK ? main : own;
  });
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

function mainColors(cellColors: readonly (PixelColor | undefined)[]): PixelColor[] {
  const groups = new Map<number, Group>();
  for (const color of cellColors) {
    if (!color) continue;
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
  own: readonly number[],
  colors: readonly PixelColor[],
  paper: PixelColor,
) {
  const byDarkness = colors
    .map((_, index) => index)
    .sort((a, b) => levelOf(colors[a] as PixelColor) - levelOf(colors[b] as PixelColor));
  function inkOf(pixel: number, near: number) {
    const color = [at(pixels, 4 * pixel), at(pixels, 4 * pixel + 1), at(pixels, 4 * pixel + 2)] as const;
    let [best, least] = [0, Number.POSITIVE_INFINITY];
    for (const index of byDarkness) {
      if (!(near & (1 << index))) continue;
      const far = Math.max(distanceFromInk(color, colors[index] as PixelColor, paper), SAME_INK / 2);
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
          if (ink[pixel]) ink[pixel] = 1 + (isAlone ? main : inkOf(pixel, near));
        }
      }
    }
  }
}
