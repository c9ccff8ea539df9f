/*
 * Walks the tree of bookmarks and gives a new place to those whose heading has moved. A heading
 * that has left its page is looked for on the written pages, by its title; one that was pushed on
 * its page takes the shift of its paragraph. Bookmarks that need nothing stay the same objects, so
 * a caller can tell by identity whether anything has changed.
 */
import { plain } from '../../../../core/advancedEditor/layout/contentsNumbers';
import type { PlacedParagraph } from '../../../../core/advancedEditor/layout/pageFlow';
import type { Bookmark, Bookmarks } from '../../../../core/document/bookmarks';
import { viewTop } from '../../../../core/document/linkTarget';
import type { Pages } from '../../../../core/document/pageList';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { textNow } from '../../../state/advancedEditor/listItems';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import type { AppWindow } from '../../../window/appWindow';
import { arrivedHeading } from './arrivedHeading';

/**
 * Bookmarks lead to the headings that have moved, on their page or to another one. `present` are the pages as the editor has them, and
 * `written` those with their text where it goes. The same list when there is no such heading.
 */
export function followHeadings(app: AppWindow, outline: Bookmarks, present: Pages, written: Pages): Bookmarks {
  const { pages: flows, arrivals } = app.get(textFlow);
  const byId = new Map(present.map(page => [page.id, page]));
  const indexes = new Map(written.map(({ id }, index) => [id, index]));

  function placeOf({ pageId, title, view }: Bookmark): Partial<Bookmark> | undefined {
    const page = byId.get(pageId ?? '');
    if (!page) return undefined;
    const { leaving = [], places = [] } = (arrivals.get(page.id) ?? flows.get(page.id))?.flow ?? {};
    // Either wording will do, that of the file or the one typed since, so a renamed heading is
    // still found by its old title.
    const isNamed = ({ block }: { block: TextBlock }) =>
      [block.flowText, textNow(page, block)].map(plain).includes(plain(title));
    const gone = leaving.find(text => !text.staying && isNamed(text));
    // The search is given the index of its old page, or -1 where the written pages lack it.
    const place = gone && arrivedHeading(written, indexes.get(page.id) ?? -1, plain(textNow(page, gone.block)));
    if (place) {
      const [, , , top] = place.object.rect;
      return { pageId: place.page.id, ...(view?.[0] === 'XYZ' && { view: view.with(2, top) }) };
    }
    const top = viewTop(view);
    if (view?.[0] !== 'XYZ' || top === undefined) return undefined;
    const away = ({ from }: PlacedParagraph) => Math.abs(from[3] - top);
    // Of several paragraphs with the same title, the one whose top was nearest to the bookmark's
    // is meant.
    const [pushed] = places.filter(isNamed).sort((a, b) => away(a) - away(b));
    // With a top of 150 and a shift of -28 the view gets 122. No shift gives undefined.
    return pushed?.by.some(Boolean) ? { view: view.with(2, top + pushed.by[1]) } : undefined;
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
