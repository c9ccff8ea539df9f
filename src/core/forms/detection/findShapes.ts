import { invertMatrix, multiplyMatrices } from '../../document/geometry';
import { type PagePicture, skewOf, turned } from '../../ocr/picture/pagePicture';
import type { PageShapes } from './detectOnPage';
import { detectShapes } from './detectShapes';
import { scannedInk } from './scannedInk';

/** Finer pictures take longer, and show no more of a form. */
const DPI = 100;
/** The thin lines of a scan would fade. */
const SCAN_FACTOR = 2;

/** How fine a picture has to be for this. */
export const finenessFor = (isScan: boolean) => (isScan ? SCAN_FACTOR * DPI : DPI);

/** Of the picture of a page, which is straightened when it is that of a scan. */
export function findShapes(picture: PagePicture, isScan: boolean): PageShapes {
  const { matrix, size } = turned(picture, 0, isScan ? skewOf(picture) : 0);
  const scale = Math.min(1, finenessFor(isScan) / picture.dpi);
  const toDrawn = multiplyMatrices(matrix, [scale, 0, 0, scale, 0, 0]);
  const drawn = picture.draw(toDrawn, {
    width: Math.ceil(size.width * scale),
    height: Math.ceil(size.height * scale),
  });

  const factor = isScan && picture.dpi * scale > 1.5 * DPI ? SCAN_FACTOR : 1;
  const dpi = (picture.dpi * scale) / factor;
  const shapes = detectShapes(isScan ? scannedInk(drawn, factor) : drawn, dpi);
  const toShapes = multiplyMatrices(toDrawn, [1 / factor, 0, 0, 1 / factor, 0, 0]);
  return { shapes, dpi, toPage: multiplyMatrices(invertMatrix(toShapes), picture.toPage) };
}
