import type { PageRef } from '../../../core/document/pageRef';
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import type { PageReading } from '../../../core/ocr/pageReading';
import { wordsOutsideText } from '../../../core/ocr/wordsOutsideText';
import { askReader } from '../editing/askReader';
import { MOST_ON_A_SCAN, pageTextInfo } from '../pageText';
import { pageViewFor } from '../pageView';
import type { DocumentSource } from '../source';
import { recognizePageDetailed } from './recognize';

/**
 * Recognises the text of a page as the choice wants it; null for one that is left out because it has text. What the page
 * says already is never read again, so that nobody finds it twice.
 */
export async function readScan(
  page: PageRef,
  source: DocumentSource,
  choice: OcrChoice,
  signal: AbortSignal,
): Promise<PageReading | null> {
  const view = await pageViewFor(page, source);
  const text = await pageTextInfo(view.pdf, view.pageIndex);
  const isTextPage = text.length > MOST_ON_A_SCAN;
  if (choice.scope === 'textless' && (isTextPage || page.ocrWords.length)) return null;

  const read = async (rects: typeof text.rects, isScan: boolean): Promise<PageReading> => {
    // Of a page of text, only the pictures are read: it lies as it should.
    const { autoOrient, deskew } = isScan ? choice : { autoOrient: false, deskew: false };
    const options = { ...choice, autoOrient, deskew, signal };
    const result = await recognizePageDetailed(view, choice.language, page.rotation, options);
    const words = wordsOutsideText(result.words, rects);
    return { words, turn: result.orientation, wasAskew: result.skew !== 0 };
  };

  const mayReplace = !isTextPage || choice.existing === 'replace';
  const seen =
    text.hasText && mayReplace
      ? await askReader(source, page.pageIndex, (ask, name) => ask('besideHidden', name))
      : null;
  if (seen) {
    const length = seen.reduce((sum, { text }) => sum + text.trim().length, 0);
    const rects = seen.map(({ rect }) => rect);
    return { ...(await read(rects, length <= MOST_ON_A_SCAN)), replacesText: true };
  }
  const reading = await read(text.rects, !isTextPage);
  return isTextPage ? { ...reading, isOfPictures: true } : reading;
}
