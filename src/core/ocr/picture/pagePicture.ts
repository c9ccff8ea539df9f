import { boundsUnder, type Matrix, multiplyMatrices, type Size } from '../../geometry/geometry';
import { estimateSkew, gapBetweenSheets } from './estimateSkew';
import type { GrayImage } from './grayImage';

/** A page as it has been drawn. */
export interface PagePicture extends Size {
  /** From its pixels to page space. */
  toPage: Matrix;
  dpi: number;
  /** Draws it anew, on white; the matrix leads from its pixels to those of the result. */
  draw(matrix: Matrix, size: Size): GrayImage;
}

const SKEW_SIDE = 1000;
const LEAST_SKEW = 0.3;

/** How far the lines of a page rise to the right once it is turned; 0 when that is too little to matter. */
export function skewOf(picture: PagePicture, orientation = 0): number {
  const skew = estimateSkew(reduced(picture, orientation).image);
  return Math.abs(skew) < LEAST_SKEW ? 0 : skew;
}

function reduced(picture: PagePicture, orientation = 0) {
  const { matrix, size } = turned(picture, orientation);
  const scale = Math.min(1, SKEW_SIDE / Math.max(size.width, size.height));
  const small = { width: Math.ceil(size.width * scale), height: Math.ceil(size.height * scale) };
  return { image: picture.draw(multiplyMatrices(matrix, [scale, 0, 0, scale, 0, 0]), small), scale };
}

/** Each of the sheets that were laid on the glass one above the other, where they lie askew in different ways. */
export function sheetsOn(picture: PagePicture): PagePicture[] {
  const { image, scale } = reduced(picture);
  const gap = gapBetweenSheets(image);
  if (gap === undefined) return [picture];
  const middle = Math.round(gap / scale);
  return [bandOf(picture, 0, middle), ...sheetsOn(bandOf(picture, middle, picture.height))];
}

const bandOf = ({ width, dpi, toPage, draw }: PagePicture, top: number, bottom: number): PagePicture => ({
  width,
  height: bottom - top,
  dpi,
  toPage: multiplyMatrices([1, 0, 0, 1, 0, top], toPage),
  draw: (matrix, size) => draw(multiplyMatrices([1, 0, 0, 1, 0, -top], matrix), size),
});

/** The way to the pixels of a picture that is turned clockwise, and large enough for all of it. */
export function turned({ width, height }: Size, orientation: number, skew = 0): { matrix: Matrix; size: Size } {
  const angle = ((orientation + skew) * Math.PI) / 180;
  const [cos, sin] = skew
    ? [Math.cos(angle), Math.sin(angle)]
    : [Math.round(Math.cos(angle)), Math.round(Math.sin(angle))];
  const turn: Matrix = [cos, sin, -sin, cos, 0, 0];
  const [x0, y0, x1, y1] = boundsUnder(turn, [0, 0, width, height]);
  return {
    matrix: [cos, sin, -sin, cos, -x0, -y0],
    size: { width: Math.ceil(x1 - x0), height: Math.ceil(y1 - y0) },
  };
}

/** Turns a picture clockwise around its middle. Its size stays, and what gets out of it is lost. */
export function turnInPlace({ width, height }: Size, degrees: number): Matrix {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin, x, y] = [Math.cos(angle), Math.sin(angle), width / 2, height / 2];
  return [cos, sin, -sin, cos, x - cos * x + sin * y, y - sin * x - cos * y];
}
