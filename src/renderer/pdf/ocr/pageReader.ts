// Reads pages, one at a time: what a worker does, as each would hold up the window for seconds.
import wasmUrl from 'tesseract.js-core/tesseract-core-simd-lstm.wasm?url';
import type { Rect } from '../../../core/geometry/geometry';
import { clearDarkBorders, despeckle } from '../../../core/ocr/picture/cleanScan';
import type { GrayImage } from '../../../core/ocr/picture/grayImage';
import { sheetsOn, skewOf, turnInPlace } from '../../../core/ocr/picture/pagePicture';
import type { ScanLook } from '../../../core/ocr/picture/scanLook';
import { unreadAreas } from '../../../core/ocr/picture/unreadAreas';
import { nothingRead, type PictureOrder, recognizePicture } from '../../../core/ocr/reading/recognizePicture';
import type { LanguagesToRead } from '../../../core/ocr/reading/recognizeText';
import { startTesseract } from '../../../core/ocr/reading/tesseract';
import { isBlankPicture } from '../../../core/pages/blankPicture';
import { penOf } from '../pictures/canvas';
import { loadOnce } from '../workers/loadOnce';
import type { DrawnPicture } from './drawnPicture';
import { drawToKeep, drawToRead, type PageToRead } from './drawToRead';
import { loadLanguage } from './loadLanguage';
import { readParagraphs } from './scannedPage/readParagraphs';

/**
 * `skew`, `unreadAreas`, `isBlank` and `straighten` do without the engine.
 */
const tesseract = loadOnce(() => startTesseract({ loadLanguage, wasmUrl }));

/** At it a pencilled word still shows. */
const TO_JUDGE = { dpi: 100, maxPixels: 4_000_000 };

const BLANK = { width: 64, height: 64, data: new Uint8Array(64 * 64).fill(255) };

function looksBlank({ width, height, dpi, turned }: DrawnPicture) {
  // The smallest wins, and nothing is enlarged. A4 at 300 dpi has 2480 by 3508 pixels: the
  // resolution asks for 0.33, the number of pixels for 0.68, so 827 by 1170 are judged.
  const scale = Math.min(1, TO_JUDGE.dpi / dpi, Math.sqrt(TO_JUDGE.maxPixels / (width * height)));
  const size = { width: Math.ceil(width * scale), height: Math.ceil(height * scale) };
  const { data } = penOf(turned([scale, 0, 0, scale, 0, 0], size)).getImageData(0, 0, size.width, size.height);
  // The last value is in pixels per millimetre, about 3.9 at 100 dpi.
  return isBlankPicture(data, size.width, size.height, (dpi * scale) / 25.4);
}

/**
 * The methods that draw share their canvases, so a call has to end before the next one begins;
 * otherwise a page could be read from the picture of another.
 */
export const pageReader = {
  /** Ahead of the first page. */
  async prepare(codes: readonly string[]) {
    // The result is dropped: what counts is that the engine has started and read once with these
    // languages.
    await (await tesseract())(BLANK, 300, codes, 'block');
  },

  async recognize(page: PageToRead, order: PictureOrder) {
    // Side by side, so that the first page waits only for the slower of the two.
    const [read, picture] = await Promise.all([tesseract(), drawToRead(page)]);
    // Paper has a grain, in which the engine sees letters for minutes.
    return looksBlank(picture) ? nothingRead(order) : recognizePicture(read, picture, order);
  },

  async paragraphs(page: PageToRead, languages: LanguagesToRead) {
    const [read, picture] = await Promise.all([tesseract(), drawToRead(page)]);
    return readParagraphs(read, picture, languages);
  },

  async skew(page: PageToRead) {
    const picture = await drawToRead(page);
    // Several sheets may each lean their own way, so no single angle would suit them.
    return sheetsOn(picture).length > 1 ? 0 : skewOf(picture);
  },

  unreadAreas: async (page: PageToRead, words: readonly Rect[]) => unreadAreas(await drawToRead(page), words),

  // Only a page drawn by the engine comes this coarse at once; a scan ignores the value and is
  // reduced in `looksBlank`.
  isBlank: async (page: PageToRead) => looksBlank(await drawToRead(page, TO_JUDGE.dpi)),

  /** What is there on a form to be filled in. */
  shapesOn: async (image: GrayImage, dpi: number) =>
    (await import('../../../core/forms/detection/detectShapes')).detectShapes(image, dpi),

  async scannedShapes(page: PageToRead) {
    const { scannedShapes, SCAN_DPI } = await import('../../../core/forms/detection/scannedShapes');
    return scannedShapes(await drawToRead(page, SCAN_DPI));
  },

  /** The picture of the page as the only page of a document. `look` is that of a page that is no photograph. */
  async straighten(page: PageToRead, skew: number, clean: boolean, look?: ScanLook) {
    // This picture replaces the page, so a scan keeps its own resolution; `look` matters only for
    // a page drawn by the engine.
    const picture = await drawToKeep(page, look?.dpi);
    const { width, height, dpi } = picture;
    // The size stays, so corners that turn out of it are cut off. Without any turn this may be the
    // drawn canvas itself, which the cleaning then changes; `picture` must not be drawn from after
    // that.
    const canvas = picture.turned(turnInPlace(picture, skew), { width, height });
    if (clean) {
      const pen = penOf(canvas);
      const pixels = pen.getImageData(0, 0, width, height);
      clearDarkBorders(pixels.data, width, height);
      despeckle(pixels.data, width, height);
      // Both steps changed only the copy in `pixels`; without this the canvas would stay as it
      // was.
      pen.putImageData(pixels, 0, 0);
    }
    const { picturePage } = await import('../../../core/creation/picturePage');
    // In points, so that the sheet keeps its measure: 2480 pixels at 300 dpi become 595.2.
    const size = { width: (width * 72) / dpi, height: (height * 72) / dpi };
    const { keptPicture } = await import('./keptPicture');
    // Without `look` the result is a JPEG, even if the canvas has nothing but black and white.
    return picturePage(await keptPicture(canvas, !!look?.hasOneBit), size);
  },
};
