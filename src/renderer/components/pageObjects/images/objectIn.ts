/*
 * Finds an object by its key and checks that it stands where expected with its present edits.
 * replaceWithImage needs this when the page has another file or index than before, where the key
 * alone proves nothing.
 */
import type { PageRef } from '../../../../core/document/pageRef';
import type { Rect } from '../../../../core/geometry/geometry';
import { editedBBox } from '../../../../core/pageObjects/editGeometry';
import type { PageObject } from '../../../../core/pageObjects/pageObject';
import { pageObjects } from '../../../pdf/editing/pageObjects';
import type { DocumentSource } from '../../../pdf/opening/source';

/** In points. */
const TOLERANCE = 0.01;

/** The object of a page with this key, if it alone fills the rectangle. */
export async function objectIn(
  rect: Rect,
  source: DocumentSource,
  { pageIndex, objectEdits }: PageRef,
  key: string,
): Promise<PageObject | undefined> {
  const object = (await pageObjects(source, pageIndex)).find(object => object.key === key);
  if (!object) return undefined;
  const edit = objectEdits.find(({ id }) => id === key);
  const box = editedBBox(object.bbox, edit);
  // A side of 100.004 matches 100, one of 100.02 doesn't, and one such side refuses the object.
  return rect.every((side, at) => Math.abs(side - (box[at] as number)) <= TOLERANCE) ? object : undefined;
}
