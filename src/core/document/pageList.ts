// Operations on the list of pages. Each gives a new list, in which the records that it doesn't concern are the same.
import { compact } from '../../shared/compact';
import { type CropMargins, cropView, normalizeRotation, type ShownPart } from '../geometry/crop';
import { type PageSize, pageSize } from '../geometry/pageSize';
import type { FormerPage, PageRef } from './pageRef';

export type Pages = readonly PageRef[];
export type PageIds = ReadonlySet<string>;

/** `change` gives the fields that change, undefined for one that goes; or nothing, and the record stays the same. */
export const changePages = (pages: Pages, change: (page: PageRef) => Partial<PageRef> | false | undefined) =>
  pages.map(page => {
    const fields = change(page);
    return fields ? compact({ ...page, ...fields }) : page;
  });

export const changePage = (pages: Pages, pageId: string, change: Parameters<typeof changePages>[1]) =>
  changePages(pages, page => page.id === pageId && change(page));

export const rotatePages = (pages: Pages, ids: PageIds, delta: number) =>
  changePages(pages, page => ids.has(page.id) && { rotation: normalizeRotation(page.rotation + delta) });

/** A page for which there is nothing to say stays as it is. */
export const setCrop = (pages: Pages, ids: PageIds, shownOf: (page: PageRef) => ShownPart | undefined) =>
  changePages(pages, page => ids.has(page.id) && shownOf(page));

/** Once these crops are saved, what they hide is out of sight. `sizeOf` tells what is shown of a page. */
export const hideSaved = (
  pages: Pages,
  saved: ReadonlySet<CropMargins>,
  sizeOf: (page: PageRef) => PageSize | undefined,
) =>
  changePages(pages, page => {
    const size = page.crop && saved.has(page.crop) && sizeOf(page);
    return size && { size: pageSize(cropView(size.view, page.crop as CropMargins, 0), size.rotate), crop: undefined };
  });

export const deletePages = (pages: Pages, ids: PageIds) => pages.filter(page => !ids.has(page.id));

/** The moved pages land before the one that had the index before the move; the length of the list means its end. */
export const movePages = (pages: Pages, ids: PageIds, targetIndex: number): PageRef[] => [
  ...pages.filter((page, index) => index < targetIndex && !ids.has(page.id)),
  ...pages.filter(page => ids.has(page.id)),
  ...pages.filter((page, index) => index >= targetIndex && !ids.has(page.id)),
];

export function insertPages(pages: Pages, index: number, added: Pages): PageRef[] {
  const at = Math.max(0, index);
  return [...pages.slice(0, at), ...added, ...pages.slice(at)];
}

/** Numbers count from 1. Those that the list lacks are left out. */
export const pagesAt = (pages: Pages, numbers: readonly number[]) => numbers.flatMap(number => pages[number - 1] ?? []);

/** Of the first page that stands for a page of an opened file; -1 when it has left the document. */
export function positionOfSourcePage(pages: Pages, sourceId: string, pageIndex: number) {
  const isIt = (page: FormerPage) => page.sourceId === sourceId && page.pageIndex === pageIndex;
  return pages.findIndex(page => isIt(page) || page.replaces?.some(isIt));
}

/** The end of the list when no page is chosen. */
export const insertionIndexAfterSelection = (pages: Pages, ids: PageIds) =>
  pages.findLastIndex(page => ids.has(page.id)) + 1 || pages.length;
