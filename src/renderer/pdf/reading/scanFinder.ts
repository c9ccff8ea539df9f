import { drawsImage, isCoveredByPictures } from '../../../core/content/drawsImage';
import { drawsSomething } from '../../../core/content/drawsSomething';
import { textSample } from '../../../core/content/textSample';
import { MOST_ON_A_SCAN } from '../../../core/text/scans/textOnScan';
import type { PageView } from '../editing/pageView';
import { hasOwnText, pageTextInfo } from './pageText';

/**
 * Gives what tells the pages that have to be recognised, among thousands: the engine only reads them until it has found
 * that each font can be read. A blank page is none, nor is a title without a picture.
 */
export function createScanFinder() {
  const readable = new Set<string>();
  return async function isScan({ pdf, pageIndex, objects }: PageView): Promise<boolean> {
    // Only the engine can read a damaged file.
    const page = (await objects?.catch(() => undefined))?.getPage(pageIndex);
    const { length, fonts } = page ? textSample(page) : { length: 0, fonts: [] };
    if (length > MOST_ON_A_SCAN && fonts.every(font => readable.has(font))) return false;

    const text = await pageTextInfo(pdf, pageIndex);
    if (await hasOwnText(text, () => !!page && isCoveredByPictures(page))) {
      if (!text.unreadable.length) for (const font of fonts) readable.add(font);
      return false;
    }
    return text.unreadable.length > 0 || !page || (text.hasText ? drawsImage : drawsSomething)(page);
  };
}
