import { IDENTITY, type Matrix, multiplyMatrices, type Size } from '../../../core/geometry/geometry';
import { type GrayImage, toGray } from '../../../core/ocr/picture/grayImage';
import type { PagePicture } from '../../../core/ocr/picture/pagePicture';
import { penOf } from '../pictures/canvas';

/** A4 has 8.7 million pixels at this resolution; each takes 15 bytes while it is read. */
export const TO_READ = { dpi: 300, maxPixels: 24_000_000 };
/** Of a picture that is kept, and takes half as much: A4 at 600 dpi. */
export const MOST_KEPT = 35_000_000;

/** A picture that lasts until the next page is drawn. */
export interface DrawnPicture extends PagePicture {
  /** Another canvas with the same picture; the matrix leads from its pixels to those of the result. */
  turned(matrix: Matrix, size: Size): OffscreenCanvas;
}

/** Fresh memory for each page would take longer than to draw one of text. */
const canvas = new OffscreenCanvas(1, 1);

export const isIdentity = (matrix: Matrix) => String(matrix) === String(IDENTITY);

/** `matrix` leads from what is drawn already to the picture of the page. */
export function pictureOn(
  drawn: OffscreenCanvas | VideoFrame,
  facts: Omit<PagePicture, 'draw'>,
  matrix = IDENTITY,
): DrawnPicture {
  let painted = '';
  function turned(further: Matrix, size: Size) {
    const whole = multiplyMatrices(matrix, further);
    if (isIdentity(whole) && drawn instanceof OffscreenCanvas) return drawn;
    const asked = String([whole, size.width, size.height]);
    if (asked !== painted) paint(drawn, whole, size);
    painted = asked;
    return canvas;
  }
  return { ...facts, turned, draw: (further, size) => grayOf(turned(further, size)) };
}

function paint(picture: CanvasImageSource, matrix: Matrix, size: Size) {
  Object.assign(canvas, size);
  const pen = penOf(canvas);
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, size.width, size.height);
  pen.setTransform(...(matrix as unknown as [number, number, number, number, number, number]));
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0);
}

const ROWS_AT_ONCE = 128;

function grayOf(source: OffscreenCanvas): GrayImage {
  const { width, height } = source;
  const pen = penOf(source);
  const data = new Uint8Array(width * height);
  for (let top = 0; top < height; top += ROWS_AT_ONCE) {
    const rows = Math.min(ROWS_AT_ONCE, height - top);
    data.set(toGray(pen.getImageData(0, top, width, rows).data, width, rows).data, top * width);
  }
  return { width, height, data };
}
