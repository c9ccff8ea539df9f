/*
 * Finds the shapes of a scanned page by drawing it straightened, reducing it to black and white
 * and searching that, and returns them with the matrix that leads from the searched pixels back to
 * the page.
 */
import { invertMatrix, multiplyMatrices } from '../../geometry/geometry';
import { type PagePicture, skewOf, turned } from '../../ocr/picture/pagePicture';
import type { PageShapes } from './detectOnPage';
import { DETECTION_DPI, detectShapes } from './detectShapes';
import { scannedInk } from './scannedInk';

/** The thin lines of a scan would fade in a coarser picture. */
const FACTOR = 2;
export const SCAN_DPI = FACTOR * DETECTION_DPI;

/** Of a scan, which is straightened. */
export function scannedShapes(picture: PagePicture): PageShapes {
  const { matrix, size } = turned(picture, 0, skewOf(picture));
  // At most 1, so a coarse scan is never enlarged.
  const scale = Math.min(1, SCAN_DPI / picture.dpi);
  const toDrawn = multiplyMatrices(matrix, [scale, 0, 0, scale, 0, 0]);
  const drawn = picture.draw(toDrawn, {
    width: Math.ceil(size.width * scale),
    height: Math.ceil(size.height * scale),
  });

  // A scan drawn at 1.6 times DETECTION_DPI is halved to 0.8 of it; at 1.4 times it keeps its
  // pixels.
  const factor = picture.dpi * scale > 1.5 * DETECTION_DPI ? FACTOR : 1;
  const dpi = (picture.dpi * scale) / factor;
  // Must shrink by the same factor as the ink, or the shapes land elsewhere on the page.
  const toShapes = multiplyMatrices(toDrawn, [1 / factor, 0, 0, 1 / factor, 0, 0]);
  return {
    shapes: detectShapes(scannedInk(drawn, factor), dpi),
    dpi,
    toPage: multiplyMatrices(invertMatrix(toShapes), picture.toPage),
  };
}
