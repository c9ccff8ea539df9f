import { drawnImages } from '../../content/drawsImage';
import { areaOf, type Matrix } from '../../geometry/geometry';
import { flagAt, numberAt } from '../../pdf/objects';
import { visibleBox } from '../../pdf/pageBoxes';
import type { PDFPage, PDFRef } from '../../pdf/pdflib';

/** What a scanned page is made of. */
export interface ScanLayers {
  /** The largest picture, if it takes half of the page or more; `ctm` leads from its unit square to the page. */
  background?: { ref: PDFRef; ctm: Matrix };
  /** Letters lie over it as a picture of their own, as in a compact copy. */
  letterLayer: boolean;
}

export function scanLayers(page: PDFPage): ScanLayers {
  const [x1, y1, x2, y2] = visibleBox(page);
  const layers: ScanLayers = { letterLayer: false };
  const half = ((x2 - x1) * (y2 - y1)) / 2;
  let largest = half;
  for (const { image, ref, space: ctm, seen } of drawnImages(page)) {
    // The box around a picture that leans is larger than the picture.
    const area = Math.min(Math.abs(ctm[0] * ctm[3] - ctm[1] * ctm[2]), areaOf(seen));
    if (!image || area < half) continue;
    if (flagAt(image.dict, 'ImageMask') || numberAt(image.dict, 'BitsPerComponent') === 1) layers.letterLayer = true;
    else if (ref && area >= largest) {
      layers.background = { ref, ctm };
      largest = area;
    }
  }
  return layers;
}
