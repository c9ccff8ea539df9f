// Pages take the place of others: bookmarks, links and numbers go on leading there.
import { exchange } from '../../shared/exchange';
import { asOwnAsBefore, type Bookmark } from './bookmarks';
import type { DocumentExtras } from './extras';
import { simplifyRanges } from './pageLabels';
import { changePages, insertPages, type PageIds, type Pages } from './pageList';
import type { FormerPage, PageRef } from './pageRef';

/** By the ids of replaced pages. */
type HeirIds = ReadonlyMap<string, string>;

/**
 * The added pages stand where the first of the old ones stood. What led to the old pages leads to the new ones, one by
 * one in their order, and what led to those that are left over leads to the last new one.
 */
export function replacedBy(pages: Pages, ids: PageIds, added: Pages): PageRef[] {
  const old = pages.filter(({ id }) => ids.has(id));
  const heirs = added.map((page, index) => {
    const former = old.slice(index, index < added.length - 1 ? index + 1 : undefined).flatMap(formerPages);
    return former.length ? { ...page, replaces: [...former, ...(page.replaces ?? [])] } : page;
  });
  const first = pages.findIndex(({ id }) => ids.has(id));
  const rest = pages.filter(({ id }) => !ids.has(id));
  const all = insertPages(rest, first < 0 ? rest.length : first, heirs);

  const heirIds = heirIdsOf(heirs);
  return changePages(all, ({ newLinks, pageActions, fields }) => {
    const before = { newLinks, pageActions, fields };
    const after = exchangeIds(before, heirIds);
    return after !== before && after;
  });
}

const formerPages = ({ id, sourceId, pageIndex, replaces = [] }: PageRef): FormerPage[] => [
  ...replaces,
  { id, sourceId, pageIndex },
];

const heirIdsOf = (pages: Pages): HeirIds =>
  new Map(pages.flatMap(({ id, replaces = [] }) => replaces.map(former => [former.id, id] as const)));

/** The settings of a document whose pages have changed: what led to a page that was replaced leads to its heir. */
export function followReplaced(extras: DocumentExtras, before: Pages, after: Pages): DocumentExtras {
  if (!after.some(page => page.replaces)) return extras;
  const known = new Set(before.map(page => page.replaces));
  const heirIds = heirIdsOf(after.filter(page => !known.has(page.replaces)));
  const { outline, destinations, pageLabels, recognitionZones, readingZones } = extras;
  const leads = outline ?? destinations ?? pageLabels ?? recognitionZones ?? readingZones;
  if (heirIds.size === 0 || !leads) return extras;
  return {
    ...extras,
    ...(outline && { outline: outline.map(bookmark => moveBookmark(bookmark, heirIds)) }),
    ...(destinations && { destinations: exchangeIds(destinations, heirIds) }),
    // An empty list says that the numbering was removed.
    ...(pageLabels?.length && { pageLabels: simplifyRanges(exchangeIds(pageLabels, heirIds), after) }),
    ...(recognitionZones && { recognitionZones: ofHeirs(recognitionZones, heirIds) }),
    ...(readingZones && { readingZones: onlyOfHeirs(readingZones, heirIds) }),
  };
}

/** By the ids of their pages. */
type Lists<Item> = Readonly<Record<string, readonly Item[]>>;

function ofHeirs<Item>(lists: Lists<Item>, heirIds: HeirIds) {
  const moved: Record<string, readonly Item[]> = {};
  for (const [id, items] of Object.entries(lists)) {
    const heir = heirIds.get(id) ?? id;
    moved[heir] = [...(moved[heir] ?? []), ...items];
  }
  return moved;
}

/** Of lists that make no sense together, a page keeps its own, or takes that of the first page it replaces. */
function onlyOfHeirs<Item>(lists: Lists<Item>, heirIds: HeirIds) {
  const moved: Record<string, readonly Item[]> = {};
  for (const [id, items] of Object.entries(lists)) {
    const heir = heirIds.get(id);
    if (!heir) moved[id] = items;
    else if (!lists[heir]) moved[heir] ??= items;
  }
  return moved;
}

function moveBookmark(bookmark: Bookmark, heirIds: HeirIds): Bookmark {
  const { children, ...own } = bookmark;
  const moved = { ...exchangeIds(own, heirIds), children: children.map(child => moveBookmark(child, heirIds)) };
  return asOwnAsBefore(bookmark, moved);
}

const exchangeIds = <Data>(data: Data, heirIds: HeirIds) =>
  exchange(data, (value, key) => (key === 'pageId' ? heirIds.get(String(value)) : undefined));
