import { plain } from '../../../../core/advancedEditor/layout/contentsNumbers';
import type { Bookmark, Bookmarks } from '../../../../core/document/bookmarks';
import type { Pages } from '../../../../core/document/pageList';
import { textNow } from '../../../state/advancedEditor/listItems';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import type { AppWindow } from '../../../window/appWindow';
import { arrivedHeading } from './arrivedHeading';

/**
 * Bookmarks lead to the headings that have gone to another page. `present` are the pages as the editor has them, and
 * `written` those with their text where it goes. The same list when there is no such heading.
 */
export function followHeadings(app: AppWindow, outline: Bookmarks, present: Pages, written: Pages): Bookmarks {
  const { pages: flows, arrivals } = app.get(textFlow);
  const byId = new Map(present.map(page => [page.id, page]));
  const indexes = new Map(written.map(({ id }, index) => [id, index]));

  function placeOf({ pageId, title, view }: Bookmark): Partial<Bookmark> | undefined {
    const page = byId.get(pageId ?? '');
    if (!page) return undefined;
    const leaving = (arrivals.get(page.id) ?? flows.get(page.id))?.flow.leaving;
    const texts = leaving?.flatMap(({ block, staying }) => (staying ? [] : [[block.flowText, textNow(page, block)]]));
    const text = texts?.find(texts => texts.map(plain).includes(plain(title)))?.[1];
    const place = text && arrivedHeading(written, indexes.get(page.id) ?? -1, plain(text));
    if (!place) return undefined;
    const [, , , top] = place.object.rect;
    return { pageId: place.page.id, ...(view?.[0] === 'XYZ' && { view: view.with(2, top) }) };
  }
  function follow(bookmarks: Bookmarks): Bookmarks {
    const followed = bookmarks.map(bookmark => {
      const children = follow(bookmark.children);
      const place = placeOf(bookmark);
      return place || children !== bookmark.children ? { ...bookmark, ...place, children } : bookmark;
    });
    return followed.some((bookmark, at) => bookmark !== bookmarks[at]) ? followed : bookmarks;
  }
  return follow(outline);
}
