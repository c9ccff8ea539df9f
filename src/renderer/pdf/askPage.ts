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

export const pictures: Pictures = {
  page: asking('pagePicture'),
  unpack: async image => (await import('./unpackImage')).unpackImage(image),
};

/** From now on, texts are read and written here as on the page. */
export function plugFonts() {
  setFontSource(asking('font'), asking('letters'));
  setCMapSource(fetchCMap);
}

export function takeReply(reply: Reply) {
  waiting.get(reply.id)?.(reply);
  waiting.delete(reply.id);
}
