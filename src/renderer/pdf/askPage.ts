// The worker's side of `pageHelp`.
import { setCMapSource } from '../../core/pdfFonts/standardCMaps';
import type { Pictures } from '../../core/redaction/pictures';
import { setFontSource } from '../../core/systemFonts/systemFonts';
import { fetchCMap } from '../text/fetchCMap';
import type { PageHelp } from './pageHelp';
import { createCaller } from './workerCalls';

const { call, takeReply } = createCaller<PageHelp>(question => postMessage(question));

export { takeReply };

export const pictures: Pictures = {
  page: (...asked) => call('pagePicture', ...asked),
  image: (...asked) => call('imagePicture', ...asked),
};

/** From now on, texts are read and written here as on the page. */
export function plugFonts() {
  setFontSource(
    (...face) => call('font', ...face),
    (...letters) => call('letters', ...letters),
  );
  setCMapSource(fetchCMap);
}
