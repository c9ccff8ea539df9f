import type { OcrChoice, OcrLanguage } from '../../../core/ocr/ocrChoice';
import { normalizeDetection } from '../../../core/ocr/ocrDetection';
import { AUTO_LANGUAGE } from '../../../core/ocr/ocrLanguages';
import type { OcrPageResult } from '../../../core/ocr/recognizePicture';
import type { PageView } from '../pageView';
import { availableOcrLanguages, codesOf } from './languages';
import { pageToRead } from './pageToRead';
import { withReader } from './readers';

export type { OcrPageResult };

export type RecognitionOptions = Partial<Pick<OcrChoice, 'autoOrient' | 'deskew' | 'detection' | 'reject'>> & {
  signal?: AbortSignal;
};

/** `extraRotation` is the turn that the page got in the editor. Several pages may be asked for at a time. */
export async function recognizePageDetailed(
  view: PageView,
  language: OcrLanguage,
  extraRotation = 0,
  { autoOrient = false, deskew = false, reject = false, detection, signal }: RecognitionOptions = {},
): Promise<OcrPageResult> {
  const languages =
    language === AUTO_LANGUAGE ? { among: availableOcrLanguages() } : { codes: await codesOf(language) };
  const order = { languages, detection: normalizeDetection(detection), autoOrient, deskew, reject };
  return withReader(async call => call('recognize', await pageToRead(view, extraRotation), order), signal);
}

/** The words of a page as it lies. */
export const recognizePage = async (view: PageView, language: OcrLanguage, extraRotation?: number) =>
  (await recognizePageDetailed(view, language, extraRotation)).words;

/** How far the page's lines rise to the right, in degrees. */
export const pageSkew = (view: PageView) => withReader(async call => call('skew', await pageToRead(view, 0)));
