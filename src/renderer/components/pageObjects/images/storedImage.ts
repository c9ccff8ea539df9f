import type { PageRef } from '../../../../core/document/pageRef';
import { imageDetails } from '../../../../core/pageObjects/imageDetails';
import type { PageObject } from '../../../../core/pageObjects/pageObject';
import { type DocumentSource, editableDoc } from '../../../pdf/opening/source';

interface StoredImage {
  pixelsPerPoint: number;
  isPhoto: boolean;
}

const PHOTO_FILTERS: readonly unknown[] = ['DCTDecode', 'JPXDecode'];

/** How the file stores an image of the page. */
export async function storedImage(
  source: DocumentSource,
  page: PageRef,
  object: PageObject,
): Promise<StoredImage | undefined> {
  const details = imageDetails((await editableDoc(source)).getPage(page.pageIndex), object);
  const width = Math.hypot(object.ctm[0], object.ctm[1]);
  if (!details?.pixelWidth || !width) return undefined;
  return { pixelsPerPoint: details.pixelWidth / width, isPhoto: PHOTO_FILTERS.includes(details.filter) };
}
