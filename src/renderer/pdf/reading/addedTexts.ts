import type { PageRef } from '../../../core/document/pageRef';
import type { PageTextItem } from '../../../core/search/prepare';

export type AddedTexts = Pick<PageRef, 'objects' | 'takenLayer'>;

/**
 * What the engine reads of a page, with the texts that were added to it where they are now. Who looks for a part of them
 * takes them `inWords`: nothing else tells where it stands.
 */
export async function withAddedTexts<Item extends object>(
  items: readonly Item[],
  { objects, takenLayer }: AddedTexts,
  inWords = false,
): Promise<readonly (Item | PageTextItem)[]> {
  if (!hasNewTexts({ objects, takenLayer })) return items;
  // Loaded late: this measures texts.
  const { withPresentTexts } = await import('../../../core/addedObjects/addedTextItems');
  return withPresentTexts(items, objects, takenLayer?.objects ?? [], inWords);
}

/** Whether some are not where the file has them. */
export function hasNewTexts({ objects, takenLayer }: AddedTexts): boolean {
  const [now, before] = [objects, takenLayer?.objects ?? []].map(list => list.filter(({ kind }) => kind === 'text'));
  return now?.length !== before?.length || !!now?.some((object, index) => object !== before?.[index]);
}
