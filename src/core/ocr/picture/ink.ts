import type { GrayImage } from './grayImage';
import type { PixelBox } from './pixelBox';

/** Which shades are ink: those darker than the paper or, on a dark ground, the lighter ones. */
export interface InkTone {
  threshold: number;
  isLight: boolean;
  /** The shade of what is not. */
  ground: number;
  /** Between the darkest and the lightest. */
  contrast: number;
}

/** The ink in a part of a picture, a byte for each pixel. */
export interface InkMask {
  /** Its top left corner on the picture. */
  x: number;
  y: number;
  width: number;
  height: number;
  data: Uint8Array;
}

/** Beside words, in pixels. */
const MARGIN = 3;

/** A box hugs its letters: these leave more of the ground than they cover. */
const MOST_INK = 0.55;

export const isInk = (shade: number, { threshold, isLight }: InkTone) =>
  isLight ? shade >= threshold : shade < threshold;

/** Tells the shades of a box by their rank: 0 for the darkest, 1 for the lightest. */
function shadesIn({ width, height, data }: GrayImage, { x0, y0, x1, y1 }: PixelBox) {
  const counts = new Uint32Array(256);
  let all = 0;
  for (let y = Math.max(0, y0); y < Math.min(height, y1); y += 2) {
    for (let x = Math.max(0, x0); x < Math.min(width, x1); x += 2, all++) {
      const shade = data[y * width + x] as number;
      counts[shade] = (counts[shade] as number) + 1;
    }
  }
  return { counts, all, at: (rank: number) => shadeAt(counts, rank * all) };
}

/** The shade of which so many pixels are darker. */
export function shadeAt(counts: Uint32Array, darker: number): number {
  let rest = Math.floor(darker);
  return counts.findIndex(count => {
    rest -= count;
    return rest < 0;
  });
}

export function inkToneIn(image: GrayImage, box: PixelBox): InkTone {
  const { counts, all, at } = shadesIn(image, box);
  const [darkest, lightest] = all ? [at(0.03), at(0.9)] : [0, 255];
  const threshold = (darkest + lightest) / 2;
  const dark = counts.subarray(0, Math.ceil(threshold)).reduce((sum, count) => sum + count, 0);
  const isLight = dark > MOST_INK * all;
  return { threshold, isLight, ground: at(isLight ? 0.1 : 0.9), contrast: lightest - darkest };
}

const DARK = 140;
/** Paper alone has darker specks, but no ink. */
const LEAST_CONTRAST = 60;

/** What is darker than this is drawn. On a faint scan even black lines are grey. */
export function drawnShade(image: GrayImage): number {
  const { at } = shadesIn(image, { x0: 0, y0: 0, x1: image.width, y1: image.height });
  const [ink, paper] = [at(0.005), at(0.9)];
  return paper - ink < LEAST_CONTRAST ? DARK : Math.max(DARK, (ink + paper) / 2);
}

export function inkIn(image: GrayImage, box: PixelBox, tone: InkTone): InkMask {
  const [x, y] = [box.x0 - MARGIN, box.y0 - MARGIN];
  const [width, height] = [box.x1 + MARGIN - x, box.y1 + MARGIN - y];
  const data = new Uint8Array(width * height);
  for (let row = Math.max(0, -y); row < Math.min(height, image.height - y); row++) {
    for (let column = Math.max(0, -x); column < Math.min(width, image.width - x); column++) {
      if (isInk(image.data[(y + row) * image.width + x + column] as number, tone)) data[row * width + column] = 1;
    }
  }
  return { x, y, width, height, data };
}

type Pixels = Pick<InkMask, 'width' | 'height' | 'data'>;

/** Takes so many pixels from every edge of the ink: paper and scanner spread it. */
export function thinned({ width, height, data }: Pixels, radius: number): Uint8Array {
  if (radius <= 0) return data;
  const along = (from: Uint8Array, step: number) =>
    from.map((ink, at) => {
      for (let reach = 1; ink && reach <= radius; reach++)
        ink = (from[at - reach * step] ?? 0) & (from[at + reach * step] ?? 0);
      return ink;
    });
  return along(along(data, 1), width)
    .fill(0, 0, radius * width)
    .fill(0, (height - radius) * width);
}

/** The mean length of what is covered in a row without a gap; 0 when nothing is. */
export function strokeWidth({ width, data }: Pixels): number {
  let [runs, ink] = [0, 0];
  for (let at = 0; at < data.length; at++) {
    if (!data[at]) continue;
    ink++;
    if (at % width === 0 || !data[at - 1]) runs++;
  }
  return runs && ink / runs;
}

/** What two pictures of one size have in common, from 0 to 1. */
export function overlap(a: Uint8Array, b: Uint8Array): number {
  let [both, either] = [0, 0];
  for (let at = 0; at < a.length; at++) {
    const [one, other] = [a[at] as number, b[at] as number];
    both += one & other;
    either += one | other;
  }
  return either && both / either;
}
