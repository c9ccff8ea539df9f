import { deletePages, insertPages, type PageIds, type Pages } from '../document/pageList';
import type { PageRef } from '../document/pageRef';

/**
 * The added pages stand where the first of the old ones stood. What led to the old pages leads to the new ones, one by
 * one in their order, and what led to those that are left over leads to the last new one.
 */
export function replacedBy(pages: Pages, ids: PageIds, added: Pages): PageRef[] {
  const first = pages.findIndex(({ id }) => ids.has(id));
  return insertPages(deletePages(pages, ids), first < 0 ? pages.length : first, added);
}
