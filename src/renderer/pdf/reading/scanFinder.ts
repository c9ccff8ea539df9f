import { drawsImage, isCoveredByPictures } from '../../../core/content/drawsImage';
import { drawsSomething } from '../../../core/content/drawsSomething';
import { textSample } from '../../../core/content/textSample';
import { MOST_ON_A_SCAN } from '../../../core/text/scans/textOnScan';
import type { PageView } from '../editing/pageView';
import { hasOwnText, pageTextInfo, unreadableText } from './pageText';

/**
 * Gives what tells what has to be recognised of a page, among thousands: all of it, a part of its text that its fonts don't
 * explain, or nothing. The engine only reads pages until it has found that each font can be read. A blank page has nothing, nor
 * has a title without a picture.
 */
export function createScanFinder() {
  const readable = new Set<string>();
  return async function unreadOf({ pdf, pageIndex, objects }: PageView): Promise<'all' | 'part' | undefined> {
    // Only the engine can read a damaged file.
    const page = (await objects?.catch(() => undefined))?.getPage(pageIndex);
    const { length, fonts } = page ? textSample(page) : { length: 0, fonts: [] };
    const isKnown = length > MOST_ON_A_SCAN && fonts.every(font => readable.has(font));
    if (isKnown && !(await unreadableText(pdf, pageIndex)).length) return undefined;

    const text = await pageTextInfo(pdf, pageIndex);
    const isGarbled = text.unreadable.length > 0;
    if (await hasOwnText(text, () => !!page && isCoveredByPictures(page))) {
      if (!isGarbled) for (const font of fonts) readable.add(font);
      return isGarbled ? 'part' : undefined;
    }
    return isGarbled || !page || (text.hasText ? drawsImage : drawsSomething)(page) ? 'all' : undefined;
  };
}
