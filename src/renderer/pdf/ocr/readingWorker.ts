// Reads pictures of pages, one at a time.

import wasmUrl from 'tesseract.js-core/tesseract-core-simd-lstm.wasm?url';
import type { Matrix, Size } from '../../../core/document/geometry';
import { toGray } from '../../../core/ocr/grayImage';
import { type PagePicture, type PictureOrder, recognizePicture, skewOf } from '../../../core/ocr/recognizePicture';
import { startTesseract } from '../../../core/ocr/tesseract';
import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { penOf } from '../canvas';
import { loadOnce } from '../loadOnce';
import { loadLanguage } from './loadLanguage';

export interface DrawnPage {
  bitmap: ImageBitmap;
  /** From its pixels to page space. */
  toPage: Matrix;
  dpi: number;
}

const tesseract = loadOnce(() => startTesseract({ loadLanguage, wasmUrl }));

function pictureOf({ bitmap, toPage, dpi }: DrawnPage): PagePicture {
  const { width, height } = bitmap;
  function draw(matrix: Matrix, size: Size) {
    const { data } = drawTurned(bitmap, matrix, size).getImageData(0, 0, size.width, size.height);
    return toGray(data, size.width, size.height);
  }
  return { width, height, toPage, dpi, draw };
}

function drawTurned(bitmap: ImageBitmap, matrix: Matrix, { width, height }: Size) {
  const pen = penOf(new OffscreenCanvas(width, height));
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, width, height);
  pen.setTransform(...(matrix as unknown as [number, number, number, number, number, number]));
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(bitmap, 0, 0);
  return pen;
}

const functions = {
  recognize: async (page: DrawnPage, order: PictureOrder) =>
    recognizePicture(await tesseract(), pictureOf(page), order),
  skew: async (page: DrawnPage) => skewOf(pictureOf(page)),
};
export type PageReader = typeof functions;

const answer = createAnswerer<PageReader>(functions, reply => postMessage(reply));
addEventListener('message', ({ data }: MessageEvent<Question<PageReader>>) => void answer(data));
