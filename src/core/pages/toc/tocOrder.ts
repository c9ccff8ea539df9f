import type { Bookmarks } from '../../document/bookmarks';
import type { PageIds } from '../../document/pageList';
import type { TocOrder } from './buildToc';
import { tocEntries } from './tocEntries';
import type { TocOptions } from './tocOptions';

/** Where a table goes. It names pages by their ids, since they may move before it is made. */
export type TocPlace =
  | { kind: 'new' }
  | { kind: 'before' | 'after'; pageId: string }
  /** Of these pages, all of the old table. */
  | { kind: 'replace'; ids: PageIds };

type Pages = readonly { id: string }[];

function indexOf(pages: Pages, place: TocPlace) {
  if (place.kind === 'new') return undefined;
  if (place.kind === 'replace') return pages.findIndex(({ id }) => place.ids.has(id));
  const index = pages.findIndex(({ id }) => id === place.pageId);
  if (index < 0) return pages.length;
  return place.kind === 'after' ? index + 1 : index;
}

/** What is to be built for these pages as they stand now. No line leads to the old table. */
export function tocOrder(pages: Pages, bookmarks: Bookmarks, options: TocOptions, place: TocPlace): TocOrder {
  const others = place.kind === 'replace' ? pages.filter(({ id }) => !place.ids.has(id)) : pages;
  return { entries: tocEntries(bookmarks, others, options.levels), options, at: indexOf(pages, place) };
}
