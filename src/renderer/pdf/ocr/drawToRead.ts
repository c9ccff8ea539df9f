import { IDENTITY, invertMatrix, type Matrix, multiplyMatrices, type Size } from '../../../core/document/geometry';
import { type GrayImage, toGray } from '../../../core/ocr/grayImage';
import { type PagePicture, turned } from '../../../core/ocr/recognizePicture';
import type { PageScan } from '../../../core/ocr/scanOnPage';
import { penOf } from '../canvas';
import type { PageOfFile } from './drawByEngine';

export type PageToRead = {
  /** Added to the page's own. */
  turn: number;
} & ({ scan: PageScan } | { page: PageOfFile });

/** A4 has 8.7 million pixels at this resolution; each takes 15 bytes while it is read. */
export const TO_READ = { dpi: 300, maxPixels: 24_000_000 };
/** A scan so fine is read as it is. */
const FINE = { least: 240, most: 400 };

/** Fresh memory for each page would take longer than to draw one of text. */
const [canvas, turnedCanvas] = [new OffscreenCanvas(1, 1), new OffscreenCanvas(1, 1)];

interface DrawnPicture extends PagePicture {
  canvas: OffscreenCanvas;
  gray(): GrayImage;
  turned(matrix: Matrix, size: Size): OffscreenCanvas;
}

/** Until the next page is drawn. */
export async function drawToRead(page: PageToRead): Promise<DrawnPicture> {
  const drawn =
    'scan' in page
      ? await drawScan(page.scan, page.turn)
      : await (await import('./drawByEngine')).drawByEngine(page.page, { ...TO_READ, turn: page.turn, canvas });
  const { width, height } = canvas;
  return {
    ...{ ...drawn, width, height, canvas, turned: turnedTo },
    draw: (matrix, size) => grayOf(turnedTo(matrix, size)),
    gray: () => grayOf(canvas),
  };
}

/** Faster than the engine does it, and nothing of the picture is lost. */
async function drawScan({ jpeg, matrix, rotation }: PageScan, turn: number) {
  const bitmap = await createImageBitmap(new Blob([jpeg]), { colorSpaceConversion: 'none' });
  const { width, height } = bitmap;
  const own = (72 * width) / Math.hypot(matrix[0], matrix[1]);
  const wanted = own >= FINE.least && own <= FINE.most ? own : TO_READ.dpi;
  const dpi = Math.min(wanted, own * Math.sqrt(TO_READ.maxPixels / (width * height)));
  const scale = dpi / own;

  const lying = Math.round((Math.atan2(matrix[1], matrix[0]) * 2) / Math.PI) * 90;
  const upright = turned({ width: width * scale, height: height * scale }, rotation + turn - lying);
  const toCanvas = multiplyMatrices([scale, 0, 0, scale, 0, 0], upright.matrix);
  paint(canvas, bitmap, toCanvas, upright.size);
  bitmap.close();
  const toPage = multiplyMatrices([1 / width, 0, 0, -1 / height, 0, 1], matrix);
  return { dpi, toPage: multiplyMatrices(invertMatrix(toCanvas), toPage) };
}

function turnedTo(matrix: Matrix, size: Size) {
  if (String(matrix) === String(IDENTITY)) return canvas;
  paint(turnedCanvas, canvas, matrix, size);
  return turnedCanvas;
}

function paint(target: OffscreenCanvas, picture: CanvasImageSource, matrix: Matrix, size: Size) {
  Object.assign(target, size);
  const pen = penOf(target);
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
