import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import type { PageReading } from '../../../core/ocr/pageReading';
import { wordsOutsideText } from '../../../core/ocr/words/wordsOutsideText';
import { pageViewFor } from '../editing/pageView';
import type { DocumentSource } from '../opening/source';
import { pageTextInfo } from '../reading/pageText';
import { readPagesSideBySide } from './readPagesSideBySide';
import { recognizePageDetailed } from './recognize';

/** Recognises the text of pages that are scans, whatever the choice says of others. Their pictures stay as they are. */
export const readScans = (
  pages: Pages,
  sourceOf: (page: PageRef) => DocumentSource,
  { language, autoOrient, deskew, detection }: OcrChoice,
  watching: { signal: AbortSignal; onPage(done: number): void },
) =>
  readPagesSideBySide(
    pages,
    async (page): Promise<PageReading> => {
      const view = await pageViewFor(page, sourceOf(page));
      const how = { autoOrient, deskew, detection, signal: watching.signal };
      const { words, orientation, skew } = await recognizePageDetailed(view, language, page.rotation, how);
      // A stamped number is there already.
      const { rects } = await pageTextInfo(view.pdf, view.pageIndex);
      return { words: wordsOutsideText(words, rects), turn: orientation, wasAskew: skew !== 0 };
    },
    watching,
  );
