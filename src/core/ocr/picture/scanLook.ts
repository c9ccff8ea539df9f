import { drawnImages } from '../../content/drawsImage';
import { shareInside } from '../../geometry/geometry';
import { flagAt, numberAt } from '../../pdf/objects';
import { visibleBox } from '../../pdf/pageBoxes';
import type { PDFDict, PDFPage } from '../../pdf/pdflib';

/** What a new picture of a scan is to keep. */
export interface ScanLook {
  /** In dots per inch. */
  dpi: number;
  /** Each pixel is one of two colours. */
  hasOneBit: boolean;
}

/** Of the page: finer pictures that cover less are details, such as a stamp on a photograph. */
const LEAST_SHARE = 0.2;

/** Nothing for a page whose pictures don't tell. */
export function scanLook(page: PDFPage): ScanLook | undefined {
  const sheet = visibleBox(page);
  const pictures = drawnImages(page).flatMap(({ image, space: [a, b, c, d], seen }) => {
    const [width = 0, height = 0] = ['Width', 'Height'].map(key => numberAt(image?.dict, key));
    const dpi = 72 * Math.max(width / Math.hypot(a, b), height / Math.hypot(c, d));
    return image && Number.isFinite(dpi) ? [{ dict: image.dict, dpi, share: shareInside(sheet, seen) }] : [];
  });
  let covered = 0;
  const finest = pictures
    .sort((one, other) => other.dpi - one.dpi)
    .find(({ share }) => {
      covered += share;
      return covered > LEAST_SHARE;
    });
  return finest && { dpi: finest.dpi, hasOneBit: pictures.every(({ dict }) => hasOneBit(dict)) };
}

const hasOneBit = (image: PDFDict) => flagAt(image, 'ImageMask') || numberAt(image, 'BitsPerComponent') === 1;
