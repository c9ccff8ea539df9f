import { joinBytes } from '../../shared/joinBytes';
import { IDENTITY, type Matrix } from '../geometry/geometry';
import { bytesToNumber, standsAt } from '../pdf/strings';

export interface JpegHeader {
  /** In pixels, as they are stored. */
  width: number;
  height: number;
  /** How many colours make a pixel: 1, 3 or 4. */
  colors: number;
  /** What its colours are, when it tells (ICC.1, B.4). */
  profile?: Uint8Array;
  /** Where its pixels begin. */
  start: number;
  /** From the unit square of the pixels as they are stored to that of the picture as it is meant. */
  upright: Matrix;
}

/** By the number that cameras write when they were held another way (Exif 2.3, 4.6.4). */
const UPRIGHT: readonly Matrix[] = [
  IDENTITY,
  [-1, 0, 0, 1, 1, 0],
  [-1, 0, 0, -1, 1, 1],
  [1, 0, 0, -1, 0, 1],
  [0, -1, -1, 0, 1, 1],
  [0, -1, 1, 0, 0, 1],
  [0, 1, 1, 0, 0, 0],
  [0, 1, -1, 0, 1, 0],
];

export const uprightBy = (orientation = 1): Matrix => UPRIGHT[orientation - 1] ?? IDENTITY;

const EXIF = 'Exif\0\0';
const PROFILE = 'ICC_PROFILE\0';
const [START, FILL, APP1, APP2, SCAN] = [0xd8, 0xff, 0xe1, 0xe2, 0xda];
/** Of plain and progressive files. PDF readers know no others. */
const FRAMES = [0xc0, 0xc1, 0xc2];
const ALONE = (marker: number) => marker === 1 || (marker >= 0xd0 && marker <= START);

/** Nothing for what is no JPEG that a PDF can hold, or for one that ends before its pixels. */
export function jpegHeader(bytes: Uint8Array): JpegHeader | undefined {
  if (bytes[0] !== FILL || bytes[1] !== START) return undefined;
  let frame: Pick<JpegHeader, 'width' | 'height' | 'colors'> | undefined;
  let upright = IDENTITY;
  const profile: Uint8Array[] = [];
  for (let at = 2; at + 4 < bytes.length; ) {
    const marker = bytes[at + 1] as number;
    if (bytes[at] !== FILL) return undefined;
    if (marker === FILL || ALONE(marker)) {
      at += marker === FILL ? 1 : 2;
      continue;
    }
    if (marker === SCAN) {
      return frame && { ...frame, start: at, upright, ...(profile.length && { profile: joinBytes(profile) }) };
    }
    const part = bytes.subarray(at + 4, at + 2 + bytesToNumber(bytes, at + 2, at + 4));
    if (FRAMES.includes(marker)) {
      const [height, width] = [bytesToNumber(part, 1, 3), bytesToNumber(part, 3, 5)];
      const colors = part[5] ?? 0;
      if (part[0] !== 8 || !width || !height || ![1, 3, 4].includes(colors)) return undefined;
      frame = { width, height, colors };
    } else if (marker === APP1 && standsAt(part, EXIF, 0)) {
      upright = uprightBy(orientationIn(part.subarray(EXIF.length)));
    } else if (marker === APP2 && standsAt(part, PROFILE, 0)) {
      // The number of the part and their count come first.
      profile.push(part.subarray(PROFILE.length + 2));
    }
    at += 2 + Math.max(2, bytesToNumber(bytes, at + 2, at + 4));
  }
  return undefined;
}

/** Of the first list of a TIFF file, which Exif is; 0 when it says nothing. */
function orientationIn(tiff: Uint8Array) {
  const isLittle = standsAt(tiff, 'II', 0);
  const number = (at: number, length: number) => {
    const bytes = tiff.slice(at, at + length);
    return bytesToNumber(isLittle ? bytes.reverse() : bytes);
  };
  const list = number(4, 4);
  for (let entry = list + 2; entry < list + 2 + 12 * number(list, 2) && entry < tiff.length; entry += 12) {
    if (number(entry, 2) === 0x112) return number(entry + 8, 2);
  }
  return 0;
}

/** Whether those can show the picture too who don't know how a camera was held. */
export const isUprightJpeg = (bytes: Uint8Array) => jpegHeader(bytes)?.upright === IDENTITY;
