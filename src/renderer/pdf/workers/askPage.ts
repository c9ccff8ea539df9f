// The worker's side of `pageHelp`.
import type { NumberPages } from '../../../core/batch/building/fileToBuild';
import { setCMapSource } from '../../../core/pdfFonts/cmapSource';
import type { ImageCodec } from '../../../core/pictures/imageCodec';
import type { Pictures } from '../../../core/redaction/pictures';
import { setFontSource } from '../../../core/systemFonts/systemFonts';
import { createCaller } from '../../../shared/workerCalls';
import { fetchCMap } from '../../text/fetchCMap';
import type { PageHelp } from './pageHelp';

/**
 * Questions leave through the worker's own postMessage. The answers come back only if its message
 * listener hands them to `takeReply`; otherwise a call stays open.
 */
const { call, takeReply } = createCaller<PageHelp>(question => postMessage(question));

export { takeReply };

export const pictures: Pictures = {
  // The page draws and sends a bitmap; turning it into a JPEG happens here in the worker.
  page: async (page, zones) => jpegOf(await call('pagePicture', page, zones)),
  unpack: async image => (await import('../pictures/unpackImage')).unpackImage(image),
};

export const numberPages: NumberPages = pages => call('numberPages', pages);

/** What few builds need is loaded with its first use. */
export const codec: ImageCodec = {
  resizeJpeg: async (...work) => (await loadCodec()).resizeJpeg(...work),
  resize: async (...work) => (await loadCodec()).resize(...work),
  encodeJpeg: async (...work) => (await loadCodec()).encodeJpeg(...work),
  encodeJpx: async (...work) => (await loadCodec()).encodeJpx(...work),
  brightnessOf: async (...work) => (await loadCodec()).brightnessOf(...work),
};
/**
 * The promise is kept, not its result, so calls that come while the codec is still loading share
 * one load.
 */
let besides: Promise<Required<ImageCodec>> | undefined;
const loadCodec = () => (besides ??= import('../pictures/codecBeside').then(({ codecBeside }) => codecBeside()));

async function jpegOf(bitmap: ImageBitmap) {
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  // This moves the pixels into the canvas without a copy and leaves the bitmap empty, so its width
  // and height have to be read before.
  canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
  const file = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 });
  return new Uint8Array(await file.arrayBuffer());
}

/** From now on, texts are read and written here as on the page. */
export function plugFonts() {
  // Fonts and letters are asked of the page, each time these functions are called.
  setFontSource(
    (...face) => call('font', ...face),
    (...letters) => call('letters', ...letters),
  );
  // Character maps don't go through the page: the worker gets them itself.
  setCMapSource(fetchCMap);
}
