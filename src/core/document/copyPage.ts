import type { TakenComment } from '../comments/takenComment';
import type { DocumentExtras } from './extras';
import { insertPages, type PageIds, type Pages } from './pageList';
import { newPageId, type PageRef } from './pageRef';

let copyCounter = 0;
/** Copies made in another window, or before the file was saved, have other ids. */
const here = Math.random().toString(36).slice(2, 8);

const withCopyId = <Item extends { id: string }>(item: Item): Item => ({
  ...item,
  id: `${item.id}-c${here}${++copyCounter}`,
});

/** What they were read as goes with them: they still count as unchanged. */
export function copyComments({ annotations, takenComments }: Pick<PageRef, 'annotations' | 'takenComments'>) {
  const copies = new Map(annotations.map(comment => [comment, withCopyId(comment)]));
  const copyOf = (taken: TakenComment) => ({ ...taken, read: copies.get(taken.read) ?? taken.read });
  return { annotations: [...copies.values()], ...(takenComments && { takenComments: takenComments.map(copyOf) }) };
}

function copyObjects({ objects, takenLayer }: Pick<PageRef, 'objects' | 'takenLayer'>) {
  const copies = new Map(objects.map(object => [object, withCopyId(object)]));
  const read = takenLayer?.objects.map(object => copies.get(object) ?? object);
  return { objects: [...copies.values()], ...(takenLayer && read && { takenLayer: { ...takenLayer, objects: read } }) };
}

/** A record that can stand in one document with its model: all that has an id has another, but fields have theirs by page. */
export const copyPage = ({ reviewName: _, reviewStamp: _s, ...page }: PageRef): PageRef => ({
  ...page,
  id: newPageId(),
  newLinks: page.newLinks.map(withCopyId),
  ...copyObjects(page),
  ...copyComments(page),
});

/** The copies stand together, before the page at `index`: after the last of their models, unless it says otherwise. */
export function duplicatePages(pages: Pages, ids: PageIds, index = pages.findLastIndex(({ id }) => ids.has(id)) + 1) {
  const copies = pages.filter(({ id }) => ids.has(id)).map(copyPage);
  return { pages: insertPages(pages, index, copies), copies };
}

/** One passes through the fields of the copies as through those of their models. */
export function withOrdersOfCopies(extras: DocumentExtras, models: Pages, copies: Pages): DocumentExtras {
  const { manualTabOrder } = extras;
  const orders = copies.flatMap(({ id }, at) => {
    const order = manualTabOrder?.[models[at]?.id ?? ''];
    return order ? [[id, order]] : [];
  });
  return orders.length ? { ...extras, manualTabOrder: { ...manualTabOrder, ...Object.fromEntries(orders) } } : extras;
}
