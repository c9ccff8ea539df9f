import { invertMatrix, multiplyMatrices } from '../../document/geometry';
import { type PagePicture, skewOf, turned } from '../../ocr/picture/pagePicture';
import type { PageShapes } from './detectOnPage';
import { detectShapes } from './detectShapes';

/** Finer pictures take longer, and show no more of a form. */
export const SHAPES_DPI = 100;

/** Of the picture of a page, which is straightened when it is that of a scan. */
export function findShapes(picture: PagePicture, isScan: boolean): PageShapes {
  const skew = isScan ? skewOf(picture) : 0;
  const scale = Math.min(1, SHAPES_DPI / picture.dpi);
  const { matrix, size } = turned(picture, 0, skew);
  const reducing = multiplyMatrices(matrix, [scale, 0, 0, scale, 0, 0]);
  const reduced = { width: Math.ceil(size.width * scale), height: Math.ceil(size.height * scale) };
  const dpi = picture.dpi * scale;
  const shapes = detectShapes(picture.draw(reducing, reduced), dpi);
  return { shapes, dpi, toPage: multiplyMatrices(invertMatrix(reducing), picture.toPage) };
}
