import { t } from '../../i18n';
import { standsAt } from '../../pdf/strings';
import { emptyImage, type RasterImage, unreadable } from '../../pictures/rasterImage';
import { enlarge, readBase, upsample, type YccPlanes } from './pcdPlanes';
import { applyResiduals } from './pcdResiduals';

/** The resolutions of a Photo CD file: 768 × 512 pixels, and twice and four times as many in each direction. */
const LEVELS = ['base', '4base', '16base'] as const;
export type PcdLevel = (typeof LEVELS)[number];

const SECTOR = 2048;
const BASE_END = 384 * SECTOR;
/** Here begins what the next resolution adds. */
const FOURBASE_OFFSET = 388 * SECTOR;
/** How many sectors after the end of that the last one begins: the usual distance first. */
const DISTANCES = [13, 12, 14, 11, 15];
/** The largest files have a tenth of it. */
const MOST_BYTES = 64 * 1024 * 1024;

/** The upright picture, in the highest resolution up to `level` that the file yields. Fails with a sentence for the user. */
export function decodePcd(bytes: Uint8Array, level: PcdLevel = '16base'): RasterImage {
  const fail = (why: string) => unreadable('Photo CD', why);
  if (standsAt(bytes, 'PCD_OPA', 0))
    throw fail(t('fichier d’aperçu du disque (OVERVIEW.PCD) : ouvrez les images IMG….PCD'));
  if (!standsAt(bytes, 'PCD', SECTOR)) throw fail(t('ce n’est pas une image Photo CD'));
  if (bytes.length < BASE_END) throw fail(t('données incomplètes'));
  const turns = (bytes[3586] as number) & 3;
  return rotate(toRgba(bestPlanes(bytes.subarray(0, MOST_BYTES), LEVELS.indexOf(level))), turns);
}

/** Damaged or missing additions leave the resolution below. */
function bestPlanes(bytes: Uint8Array, level: number): YccPlanes {
  const base = readBase(bytes);
  if (level < 1 || bytes.length <= FOURBASE_OFFSET) return base;
  const fourBase = enlarge(base);
  const end = applyResiduals(bytes, FOURBASE_OFFSET, 1, fourBase);
  if (end === undefined) return base;
  if (level < 2) return fourBase;
  const sector = Math.floor(end / 8 / SECTOR);
  for (const distance of DISTANCES) {
    const start = (sector + distance) * SECTOR;
    if (start >= bytes.length) continue;
    const sixteenBase = enlarge(fourBase);
    if (applyResiduals(bytes, start, 3, sixteenBase) !== undefined) return sixteenBase;
  }
  return fourBase;
}

function toRgba({ width, height, luma, c1, c2 }: YccPlanes): RasterImage {
  const image = emptyImage(width, height);
  // Such an array rounds, and keeps within 0 and 255.
  const pixels = new Uint8ClampedArray(image.pixels.buffer);
  const [blues, reds] = [c1, c2].map(plane => upsample(plane, width / 2, height / 2)) as [Uint8Array, Uint8Array];
  for (let index = 0, to = 0; index < luma.length; index++, to += 4) {
    const light = 1.3584 * (luma[index] as number);
    const blue = (blues[index] as number) - 156;
    const red = (reds[index] as number) - 137;
    pixels[to] = light + 1.8215 * red;
    pixels[to + 1] = light - 0.4302726 * blue - 0.9271435 * red;
    pixels[to + 2] = light + 2.2179 * blue;
    pixels[to + 3] = 255;
  }
  return image;
}

/** By so many quarter turns to the left. */
function rotate(image: RasterImage, turns: number): RasterImage {
  if (turns === 0) return image;
  const { width, height } = image;
  const turned = turns === 2 ? emptyImage(width, height) : emptyImage(height, width);
  const source = new Uint32Array(image.pixels.buffer);
  const target = new Uint32Array(turned.pixels.buffer);
  // Where the first pixel of the turned picture comes from, and how far apart its neighbours were.
  const [first, step, rowStep] = (
    [
      [width - 1, width, -1],
      [width * height - 1, -1, -width],
      [width * (height - 1), -width, 1],
    ] as const
  )[turns - 1] as readonly [number, number, number];
  for (let y = 0, to = 0; y < turned.height; y++) {
    for (let x = 0, from = first + y * rowStep; x < turned.width; x++, from += step)
      target[to++] = source[from] as number;
  }
  return turned;
}
