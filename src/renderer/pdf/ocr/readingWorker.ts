// Draws pages with an engine of its own, and reads them: each would hold up the page for seconds.
import wasmUrl from 'tesseract.js-core/tesseract-core-simd-lstm.wasm?url';
import { IDENTITY, invertMatrix, type Matrix, type Rect, type Size } from '../../../core/document/geometry';
import { clearDarkBorders, despeckle } from '../../../core/ocr/cleanScan';
import { type GrayImage, toGray } from '../../../core/ocr/grayImage';
import { readLayout } from '../../../core/ocr/readLayout';
import {
  type PagePicture,
  type PictureOrder,
  recognizePicture,
  skewOf,
  turnInPlace,
} from '../../../core/ocr/recognizePicture';
import type { LanguagesToRead } from '../../../core/ocr/recognizeText';
import { startTesseract } from '../../../core/ocr/tesseract';
import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { encodeCanvas, penOf } from '../canvas';
import { drawContent, type VisibleLayers } from '../drawing/drawContent';
import { enginePage, startPdf } from '../engine';
import { bytesOf } from '../engineInWorker';
import { loadOnce } from '../loadOnce';
import { loadLanguage } from './loadLanguage';

export interface SharedFile {
  /**
   * Compared in place of the blob to tell whether the engine already has this document open. Each
   * sharing gets a new id, so a document that is shared again is opened again.
   */
  id: number;
  blob: Blob;
  password: string | undefined;
}

export interface PageToRead {
  file: SharedFile;
  pageIndex: number;
  box: Rect | undefined;
  layers: VisibleLayers;
  /** Added to the page's own. */
  turn: number;
}

/** A4 has 8.7 million pixels at this resolution; each takes 15 bytes while it is read. */
const PICTURE = { dpi: 300, maxPixels: 24_000_000 };

/**
 * Awaited by recognize and layout alone: a worker asked just for skew or straighten never starts
 * this engine.
 */
const tesseract = loadOnce(() => startTesseract({ loadLanguage, wasmUrl }));

/** The pages of a document come one after the other. */
let opened: { id: number; starting: ReturnType<typeof startPdf> } | undefined;
/** Fresh memory for each page would take longer than to draw one of text. */
const [pageCanvas, turnedCanvas] = [new OffscreenCanvas(1, 1), new OffscreenCanvas(1, 1)];

async function open({ id, blob, password }: SharedFile) {
  if (opened?.id === id) return (await opened.starting).pdf;
  // The earlier document may still be loading, so it is destroyed once its start settles. A start
  // that failed leaves nothing to destroy, and its error is dropped here.
  opened?.starting.then(({ destroy }) => destroy()).catch(() => {});
  // Set before anything is awaited: a call with the same id that comes meanwhile joins this start
  // instead of opening the document twice.
  opened = { id, starting: startPdf(bytesOf(blob), password, { withoutFilters: true }) };
  return (await opened.starting).pdf;
}

/**
 * The picture returned holds no pixels of its own: its draw reads pageCanvas when called, so it
 * has to be used before another page is drawn there.
 */
async function draw({ file, pageIndex, ...drawing }: PageToRead): Promise<PagePicture> {
  const pdf = await open(file);
  const { viewport, dpi } = await drawContent(pdf, { ...drawing, ...PICTURE, pageIndex, canvas: pageCanvas });
  (await enginePage(pdf, pageIndex)).cleanup();
  return {
    width: pageCanvas.width,
    height: pageCanvas.height,
    dpi,
    toPage: invertMatrix(viewport.transform as unknown as Matrix),
    draw: (matrix, size) => grayOf(turned(matrix, size)),
  };
}

function turned(matrix: Matrix, size: Size) {
  // The canvas itself, not a copy: whoever paints on the result changes pageCanvas.
  if (String(matrix) === String(IDENTITY)) return pageCanvas;
  // Setting the size also empties the canvas and resets its transform, so the white below covers
  // the whole sheet. It is laid before the matrix is set; otherwise corners that a turned page
  // leaves bare would stay transparent.
  Object.assign(turnedCanvas, size);
  const pen = penOf(turnedCanvas);
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, size.width, size.height);
  pen.setTransform(...(matrix as unknown as [number, number, number, number, number, number]));
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(pageCanvas, 0, 0);
  return turnedCanvas;
}

/** Of the picture that takes the place of a scan. */
const QUALITY = 0.85;

const ROWS_AT_ONCE = 128;

/**
 * Reads strip by strip, so that the four bytes per pixel of a whole page never lie in one array
 * beside the gray ones. A page of 2480 by 3508 pixels takes 27 strips of 128 rows and a last one
 * of 52; the second strip is stored from 128 × 2480 = 317440 on.
 */
function grayOf(canvas: OffscreenCanvas): GrayImage {
  const { width, height } = canvas;
  const pen = penOf(canvas);
  const data = new Uint8Array(width * height);
  for (let top = 0; top < height; top += ROWS_AT_ONCE) {
    const rows = Math.min(ROWS_AT_ONCE, height - top);
    data.set(toGray(pen.getImageData(0, top, width, rows).data, width, rows).data, top * width);
  }
  return { width, height, data };
}

const functions = {
  async recognize(page: PageToRead, order: PictureOrder) {
    const [read, picture] = await Promise.all([tesseract(), draw(page)]);
    return recognizePicture(read, picture, order);
  },
  skew: async (page: PageToRead) => skewOf(await draw(page)),
  async layout(page: PageToRead, languages: LanguagesToRead) {
    const [read, { toPage, dpi }] = await Promise.all([tesseract(), draw(page)]);
    const paragraphs = await readLayout(read, { image: grayOf(pageCanvas), dpi }, languages);
    // Transferring the bitmap leaves pageCanvas blank, so the gray copy has to be taken before.
    // The scale is in pixels per point: about 4.17 at 300 dpi.
    return { picture: pageCanvas.transferToImageBitmap(), toPage, scale: dpi / 72, paragraphs };
  },
  /** The picture of the page as the only page of a document. */
  async straighten(page: PageToRead, skew: number, clean: boolean) {
    const picture = await draw(page);
    const canvas = turned(turnInPlace(picture, skew), { width: picture.width, height: picture.height });
    const pen = penOf(canvas);
    if (clean) {
      // Reading and putting back pixels ignores the transform that turned left on the pen, so they
      // return to where they were.
      const pixels = pen.getImageData(0, 0, canvas.width, canvas.height);
      clearDarkBorders(pixels.data, pixels.width, pixels.height);
      despeckle(pixels.data, pixels.width, pixels.height);
      pen.putImageData(pixels, 0, 0);
    }
    const { picturePage } = await import('../../../core/creation/picturePage');
    // Points per pixel, so that the sheet keeps its size: at 300 dpi, 2480 pixels become 595.2
    // points.
    const points = 72 / picture.dpi;
    const size = { width: picture.width * points, height: picture.height * points };
    return picturePage(await encodeCanvas(canvas, 'image/jpeg', QUALITY), size);
  },
};
export type PageReader = typeof functions;

const answer = createAnswerer<PageReader>(functions, reply => postMessage(reply));
addEventListener('message', ({ data }: MessageEvent<Question<PageReader>>) => void answer(data));
