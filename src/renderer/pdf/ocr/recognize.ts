import { invertMatrix, type Matrix } from '../../../core/document/geometry';
import type { OcrChoice, OcrLanguage } from '../../../core/ocr/ocrChoice';
import { normalizeDetection } from '../../../core/ocr/ocrDetection';
import { AUTO_LANGUAGE } from '../../../core/ocr/ocrLanguages';
import type { OcrPageResult } from '../../../core/ocr/recognizePicture';
import { drawContent } from '../drawing/drawContent';
import type { PageView } from '../pageView';
import { availableOcrLanguages, codesOf } from './languages';
import { withReader } from './readers';
import type { DrawnPage } from './readingWorker';

export type { OcrPageResult };

export type RecognitionOptions = Partial<Pick<OcrChoice, 'autoOrient' | 'deskew' | 'detection' | 'reject'>> & {
  signal?: AbortSignal;
};

/** A4 at 300 dpi has 8.7 million; a reading takes 15 bytes for each. */
const PICTURE = { dpi: 300, maxPixels: 24_000_000 };

async function draw(view: PageView, turn: number): Promise<DrawnPage> {
  const { canvas, viewport, dpi } = await drawContent(view, { ...PICTURE, turn });
  const toPage = invertMatrix(viewport.transform as unknown as Matrix);
  return { bitmap: canvas.transferToImageBitmap(), toPage, dpi };
}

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
  return withReader(async call => call('recognize', await draw(view, extraRotation), order), signal);
}

/** The words of a page as it lies. */
export const recognizePage = async (view: PageView, language: OcrLanguage, extraRotation?: number) =>
  (await recognizePageDetailed(view, language, extraRotation)).words;

/** How far the page's lines rise to the right, in degrees. */
export const pageSkew = (view: PageView) => withReader(async call => call('skew', await draw(view, 0)));
