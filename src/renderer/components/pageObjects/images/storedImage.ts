import type { PageRef } from '../../../../core/document/pageRef';
import { imageDetails } from '../../../../core/pageObjects/imageDetails';
import type { PageObject } from '../../../../core/pageObjects/pageObject';
import { photoOf } from '../../../../core/pageObjects/photoOf';
import { isScanEdit } from '../../../../core/text/scans/erasedAreas';
import { type DocumentSource, editableDoc } from '../../../pdf/opening/source';

interface StoredImage {
  pixelsPerPoint: number;
  isPhoto: boolean;
  /** Its file, where the object shows all of it and nothing else, on a page turned so far. */
  photoAt(rotation: number): Uint8Array<ArrayBuffer> | undefined;
}

const PHOTO_FILTERS: readonly unknown[] = ['DCTDecode', 'JPXDecode'];

/** How the file stores an image of the page. */
export async function storedImage(
  source: DocumentSource,
  page: PageRef,
  object: PageObject,
): Promise<StoredImage | undefined> {
  const filePage = (await editableDoc(source)).getPage(page.pageIndex);
  const details = imageDetails(filePage, object);
  const width = Math.hypot(object.ctm[0], object.ctm[1]);
  if (!details?.pixelWidth || !width) return undefined;
  return {
    pixelsPerPoint: details.pixelWidth / width,
    isPhoto: PHOTO_FILTERS.includes(details.filter),
    photoAt: rotation => (looksAsStored(page, object) ? photoOf(filePage, object, rotation) : undefined),
  };
}

/** What is only moved and scaled does. */
function looksAsStored({ objectEdits, textEdits, erasedZones }: PageRef, { key }: PageObject) {
  const { picture, rotation, flipH, flipV } = objectEdits.find(({ id }) => id === key) ?? {};
  return !picture && !rotation && !flipH && !flipV && !erasedZones?.length && !textEdits.some(isScanEdit);
}
