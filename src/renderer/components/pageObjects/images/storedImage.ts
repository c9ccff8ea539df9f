import type { Rect } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import { imageDetails } from '../../../../core/pageObjects/imageDetails';
import { editedBBox } from '../../../../core/pageObjects/objectEdit';
import { pageObjects } from '../../../pdf/pageObjects';
import { type DocumentSource, editableDoc } from '../../../pdf/source';

export interface StoredImage {
  pixelsPerPoint: number;
  /** It is a photograph, which would become many times larger as a PNG. */
  isPhoto: boolean;
}

const TOLERANCE = 0.01;
const PHOTO_FILTERS: readonly unknown[] = ['DCTDecode', 'JPXDecode'];

/** How the file stores the image with this key, if it is all that a rectangle of the page was drawn around. */
export async function storedImage(
  source: DocumentSource,
  { pageIndex, objectEdits }: PageRef,
  rect: Rect,
  key: string,
): Promise<StoredImage | undefined> {
  const object = (await pageObjects(source, pageIndex)).find(object => object.key === key);
  if (!object) return undefined;
  const edit = objectEdits.find(({ id }) => id === key);
  const box = editedBBox(object.bbox, edit);
  if (rect.some((side, at) => Math.abs(side - (box[at] as number)) > TOLERANCE)) return undefined;

  const details = imageDetails((await editableDoc(source)).getPage(pageIndex), object);
  const width = Math.hypot(object.ctm[0], object.ctm[1]) * (edit?.scale ?? 1);
  if (!details?.pixelWidth || !width) return undefined;
  return { pixelsPerPoint: details.pixelWidth / width, isPhoto: PHOTO_FILTERS.includes(details.filter) };
}
