import type { OcrChoice, OcrLanguage } from '../../../core/ocr/ocrChoice';
import type { OcrWord } from '../../../core/ocr/ocrWord';
import type { PageView } from '../pageView';

export interface OcrPageResult {
  /** In the order of reading, in page space: they stay valid when the page is turned. */
  words: OcrWord[];
  /** How far the page has to be turned, clockwise, to be upright: 0, 90, 180 or 270. */
  orientation: number;
  /** In degrees, positive when the lines rise to the right. */
  skew: number;
  /** The mean one, from 0 to 100. */
  confidence: number;
  /** The codes that it was read with, joined by "+". */
  language: string;
}

export type RecognitionOptions = Partial<Pick<OcrChoice, 'autoOrient' | 'deskew' | 'detection' | 'reject'>> & {
  signal?: AbortSignal;
};

/** `extraRotation` is the turn that the page got in the editor. Several pages may be asked for at a time. */
export async function recognizePageDetailed(
  _view: PageView,
  _language: OcrLanguage,
  _extraRotation = 0,
  _options: RecognitionOptions = {},
): Promise<OcrPageResult> {
  throw new Error('not yet');
}
