// The worker's side of `pageHelp`.
import { setCMapSource } from '../../core/pdfFonts/standardCMaps';
import type { Pictures } from '../../core/redaction/pictures';
import { setFontSource } from '../../core/systemFonts/systemFonts';
import { fetchCMap } from '../text/fetchCMap';
import type { PageHelp, Question, Reply } from './pageHelp';

const waiting = new Map<number, (reply: Reply) => void>();
let lastId = 0;

const asking =
  <Name extends keyof PageHelp>(name: Name) =>
  (...values: Parameters<PageHelp[Name]>) =>
    new Promise<unknown>((resolve, reject) => {
      const id = ++lastId;
      waiting.set(id, ({ value, error }) => (error ? reject(error) : resolve(value)));
      postMessage({ type: 'ask', id, name, values } as Question);
    }) as Promise<never> as ReturnType<PageHelp[Name]>;

const drawPage = asking('pagePicture');

export const pictures: Pictures = {
  page: async (page, zones) => jpegOf(await drawPage(page, zones)),
  unpack: async image => (await import('./unpackImage')).unpackImage(image),
};

async function jpegOf(bitmap: ImageBitmap) {
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
  const file = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 });
  return new Uint8Array(await file.arrayBuffer());
}

/** From now on, texts are read and written here as on the page. */
export function plugFonts() {
  setFontSource(asking('font'), asking('letters'));
  setCMapSource(fetchCMap);
}

export function takeReply(reply: Reply) {
  waiting.get(reply.id)?.(reply);
  waiting.delete(reply.id);
}
