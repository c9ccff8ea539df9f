import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import type { PageReading } from '../../../core/ocr/pageReading';
import { missingWords } from '../../../core/ocr/words/wordsOutsideText';
import { pageViewFor } from '../editing/pageView';
import type { DocumentSource } from '../opening/source';
import { hasOwnText, pageIsScan, pageTextInfo } from '../reading/pageText';
import { readPagesSideBySide } from './readPagesSideBySide';
import { readUnexplained } from './readUnexplained';
import { recognizePageDetailed } from './recognize';

/**
 * Recognises the text of pages that are scans, whatever the choice says of others, and of a page of text what its fonts don't
 * explain. Their pictures stay as they are.
 */
export const readScans = (
  pages: Pages,
  sourceOf: (page: PageRef) => DocumentSource,
  { language, autoOrient, deskew, detection }: OcrChoice,
  watching: { signal: AbortSignal; onPage(done: number): void },
) =>
  readPagesSideBySide(
    pages,
    async (page): Promise<PageReading> => {
      const source = sourceOf(page);
      const view = await pageViewFor(page, source);
      const how = { autoOrient, deskew, detection, signal: watching.signal };
      const text = await pageTextInfo(view.pdf, view.pageIndex);
      const isTextPage = () => hasOwnText(text, () => pageIsScan(source, page.pageIndex).catch(() => false));
      if (text.unreadable.length && (await isTextPage()))
        return readUnexplained(view, text.unreadable, { ...how, language, rotation: page.rotation });
      const { words, orientation, skew } = await recognizePageDetailed(view, language, page.rotation, how);
      // A stamped number is there already.
      return { words: missingWords(words, text), turn: orientation, wasAskew: skew !== 0 };
    },
    watching,
  );
