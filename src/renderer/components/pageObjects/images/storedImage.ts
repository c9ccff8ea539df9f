import type { PageRef } from '../../../../core/document/pageRef';
import type { Rect } from '../../../../core/geometry/geometry';
import { imageDetails } from '../../../../core/pageObjects/imageDetails';
import { type DocumentSource, editableDoc } from '../../../pdf/opening/source';
import { objectIn } from './objectIn';

export interface StoredImage {
  pixelsPerPoint: number;
  /** The image is a photograph, which would become many times larger as a PNG. */
  isPhoto: boolean;
}

const PHOTO_FILTERS: readonly unknown[] = ['DCTDecode', 'JPXDecode'];

/** How the file stores the image with this key, if it alone fills the rectangle. */
export async function storedImage(
  source: DocumentSource,
  page: PageRef,
  rect: Rect,
  key: string,
): Promise<StoredImage | undefined> {
  const object = await objectIn(rect, source, page, key);
  if (!object) return undefined;
  const details = imageDetails((await editableDoc(source)).getPage(page.pageIndex), object);
  const { scale = 1 } = page.objectEdits.find(({ id }) => id === key) ?? {};
  const width = Math.hypot(object.ctm[0], object.ctm[1]) * scale;
  if (!details?.pixelWidth || !width) return undefined;
  return { pixelsPerPoint: details.pixelWidth / width, isPhoto: PHOTO_FILTERS.includes(details.filter) };
}
