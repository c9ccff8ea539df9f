// A photograph of a sheet has no white: the paper is grey or yellow, and darker where a shadow lies on it.
import type { Size } from '../geometry/geometry';

/** The longer side of a picture has so many squares, each with a tone of its own. */
const SQUARES = 32;
/** Of the pixels of a square, the part that is darker than its paper: all ink, and most of the grain. */
const DARKER = 0.75;
/** A square that is darker than this part of the lightest is no paper: all of it is ink. */
const DARKEST_PAPER = 0.45;
/** What is nearly as light as the paper is its grain. In between, ink becomes fainter. */
const [INK, GRAIN] = [0.8, 0.9];

type Pixels = Uint8Array | Uint8ClampedArray;
type Tone = readonly [red: number, green: number, blue: number];

/** Gives the paper white, and the ink the colour that it has on white. `pixels` are opaque, four bytes for each. */
export function whitenPaper(pixels: Pixels, { width, height }: Size) {
  const square = Math.max(8, Math.ceil(Math.max(width, height) / SQUARES));
  const [columns, rows] = [Math.ceil(width / square), Math.ceil(height / square)];
  const measured = Array.from({ length: columns * rows }, (_, index) => {
    const [x, y] = [(index % columns) * square, Math.floor(index / columns) * square];
    return toneOf(pixels, width, [x, y, Math.min(width, x + square), Math.min(height, y + square)]);
  });
  const tones = smoothed(withoutInk(measured, columns), columns);

  // From the middle of one square to that of the next, the tone changes evenly.
  const across = placesBetween(width, square, columns);
  const down = placesBetween(height, square, rows);
  const line = new Float32Array(3 * columns);
  for (let y = 0, at = 0; y < height; y++) {
    const { before, after, part } = down[y] as Place;
    for (let column = 0; column < columns; column++) {
      const [upper, lower] = [tones[before * columns + column] as Tone, tones[after * columns + column] as Tone];
      for (const color of [0, 1, 2] as const)
        line[3 * column + color] = upper[color] + (lower[color] - upper[color]) * part;
    }
    for (let x = 0; x < width; x++, at += 4) whitenPixel(pixels, at, line, across[x] as Place);
  }
}

interface Place {
  before: number;
  after: number;
  /** Of the way from one to the other. */
  part: number;
}

const placesBetween = (length: number, square: number, count: number): Place[] =>
  Array.from({ length }, (_, at) => {
    const place = (at + 0.5) / square - 0.5;
    const before = Math.floor(place);
    return { before: Math.max(0, before), after: Math.min(count - 1, before + 1), part: place - before };
  });

/** Runs for millions of pixels, so it makes no objects. */
function whitenPixel(pixels: Pixels, at: number, line: Float32Array, { before, after, part }: Place) {
  let darkest = 1;
  for (let color = 0; color < 3; color++) {
    const left = line[3 * before + color] as number;
    const tone = left + ((line[3 * after + color] as number) - left) * part;
    const seen = Math.min(1, (pixels[at + color] as number) / tone);
    if (seen < darkest) darkest = seen;
    pixels[at + color] = 255 * seen;
  }
  if (darkest <= INK) return;
  const paper = Math.min(1, (darkest - INK) / (GRAIN - INK));
  for (let color = 0; color < 3; color++) {
    const value = pixels[at + color] as number;
    pixels[at + color] = value + (255 - value) * paper;
  }
}

/** Of its lighter pixels. */
function toneOf(pixels: Pixels, width: number, [x1, y1, x2, y2]: readonly [number, number, number, number]): Tone {
  const step = Math.max(1, Math.floor((x2 - x1) / 24));
  const samples: Tone[] = [];
  for (let y = y1; y < y2; y += step) {
    for (let x = x1; x < x2; x += step) {
      const at = 4 * (y * width + x);
      samples.push([pixels[at] as number, pixels[at + 1] as number, pixels[at + 2] as number]);
    }
  }
  samples.sort((a, b) => light(a) - light(b));
  return samples[Math.floor(samples.length * DARKER)] as Tone;
}

const light = ([red, green, blue]: Tone) => red + green + blue;

/** Squares full of ink get the tone of the paper around them. */
function withoutInk(tones: readonly Tone[], columns: number): Tone[] {
  const lightest = Math.max(...tones.map(light));
  let known = tones.map(tone => (light(tone) >= DARKEST_PAPER * lightest ? tone : undefined));
  // Each round reaches one square further. The lightest is always known; black pictures have only black paper.
  while (known.includes(undefined)) known = known.map((tone, at) => tone ?? mean(around(known, columns, at)));
  return known.map(tone => (tone ?? [255, 255, 255]).map(part => Math.max(1, part)) as unknown as Tone);
}

const smoothed = (tones: readonly Tone[], columns: number) =>
  tones.map((tone, at) => mean(around(tones, columns, at)) ?? tone);

/** With the square itself. */
function around(tones: readonly (Tone | undefined)[], columns: number, at: number): Tone[] {
  const column = at % columns;
  const across = [-1, 0, 1].filter(step => column + step >= 0 && column + step < columns);
  return [-columns, 0, columns].flatMap(row =>
    across.flatMap(step => {
      const tone = tones[at + row + step];
      return tone ? [tone] : [];
    }),
  );
}

function mean(tones: readonly Tone[]): Tone | undefined {
  if (!tones.length) return undefined;
  const part = (index: 0 | 1 | 2) => tones.reduce((sum, tone) => sum + tone[index], 0) / tones.length;
  return [part(0), part(1), part(2)];
}
