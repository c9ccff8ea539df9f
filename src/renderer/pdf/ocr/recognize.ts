import type { Rect } from '../../../core/geometry/geometry';
import { AUTO_LANGUAGE, DEFAULT_LANGUAGE, ocrCodes } from '../../../core/ocr/languages/ocrLanguages';
import type { OcrChoice, OcrLanguage } from '../../../core/ocr/ocrChoice';
import { normalizeDetection } from '../../../core/ocr/ocrDetection';
import type { GrayImage } from '../../../core/ocr/picture/grayImage';
import type { OcrPageResult, PictureOrder } from '../../../core/ocr/reading/recognizePicture';
import type { LanguagesToRead } from '../../../core/ocr/reading/recognizeText';
import { isInText } from '../../../core/text/ocrWord';
import { t } from '../../i18n';
import type { PageView } from '../editing/pageView';
import { availableOcrLanguages, codesOf } from './languages';
import { lookOf, pageToRead } from './pageToRead';
import { withReader } from './readers';

export type { OcrPageResult };

export type RecognitionOptions = Partial<Pick<OcrChoice, 'autoOrient' | 'deskew' | 'detection' | 'reject'>> &
  Pick<PictureOrder, 'drawings'> & { signal?: AbortSignal | undefined };

/** What to read a language value with. It fails for a language whose file is missing. */
const languagesOf = async (language: OcrLanguage): Promise<LanguagesToRead> =>
  language === AUTO_LANGUAGE ? { among: availableOcrLanguages() } : { codes: await codesOf(language) };

/** Has an engine ready for a recognition that may follow soon. */
export async function prepareRecognition(language: OcrLanguage) {
  const codes = ocrCodes(language);
  await withReader(call => call('prepare', codes.length ? codes : [DEFAULT_LANGUAGE]));
}

/** `extraRotation` is the turn that the page got in the editor. Several pages may be asked for at a time. */
export async function recognizePageDetailed(
  view: PageView,
  language: OcrLanguage,
  extraRotation = 0,
  { autoOrient = false, deskew = false, reject = false, detection, drawings, signal }: RecognitionOptions = {},
): Promise<OcrPageResult> {
  const languages = await languagesOf(language);
  const order = { languages, detection: normalizeDetection(detection), autoOrient, deskew, reject, drawings };
  return withReader(async call => call('recognize', await pageToRead(view, extraRotation), order), signal);
}

/** The text of a page as it lies, word by word. */
export const recognizePage = async (view: PageView, language: OcrLanguage, extraRotation?: number) =>
  (await recognizePageDetailed(view, language, extraRotation)).words.filter(isInText);

/** The paragraphs of a page with their look, to edit its text. */
export async function recognizeParagraphs(
  view: PageView,
  language: OcrLanguage,
  extraRotation: number,
  signal?: AbortSignal,
) {
  const languages = await languagesOf(language);
  return withReader(async call => call('paragraphs', await pageToRead(view, extraRotation), languages), signal);
}

/** How far the page's lines rise to the right, in degrees. */
export const pageSkew = (view: PageView, signal?: AbortSignal) =>
  withReader(async call => call('skew', await pageToRead(view, 0)), signal);

/** Where a page shows what looks like text, beside the words that it has. */
export const unreadAreas = (view: PageView, extraRotation: number, words: readonly Rect[], signal?: AbortSignal) =>
  withReader(async call => call('unreadAreas', await pageToRead(view, extraRotation), words), signal);

/** For a page without text. */
export const isBlankPage = (view: PageView, signal?: AbortSignal) =>
  withReader(async call => call('isBlank', await pageToRead(view, 0)), signal);

const sayNoPicture = () => t('image de la page impossible à produire');

/** What a picture of a page shows to be filled in. */
export const shapesOn = (image: GrayImage, dpi: number, signal?: AbortSignal) =>
  withReader(call => call('shapesOn', image, dpi), signal, sayNoPicture);

/** The lines and boxes of a scan, which is straightened first. */
export const scannedShapes = (view: PageView, extraRotation: number, signal?: AbortSignal) =>
  withReader(async call => call('scannedShapes', await pageToRead(view, extraRotation)), signal, sayNoPicture);

/**
 * The picture of a page as a PDF of one page, which needs no turn of its own: turned by `skew` and, to `clean` it, without dark
 * edges and specks.
 */
export const straightenedPagePdf = (
  view: PageView,
  extraRotation: number,
  skew: number,
  clean = false,
  signal?: AbortSignal,
) =>
  withReader(
    async call => call('straighten', await pageToRead(view, extraRotation), skew, clean, await lookOf(view)),
    signal,
    sayNoPicture,
  );
