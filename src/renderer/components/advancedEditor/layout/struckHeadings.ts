/*
 * Drops bookmarks whose heading text was emptied in the editor. Each emptied edit becomes a key of
 * page id and `plain` text, and the outline is then walked from its deepest entries up, against
 * all the text that the written pages still hold.
 */
import { plain } from '../../../../core/advancedEditor/layout/contentsNumbers';
import type { Bookmarks } from '../../../../core/document/bookmarks';
import type { Pages } from '../../../../core/document/pageList';
import { textNow } from '../../../state/advancedEditor/listItems';
import { paragraphsOf, readParagraphs } from '../../../state/advancedEditor/readParagraphs';
import type { AppWindow } from '../../../window/appWindow';

/**
 * The bookmarks without those of the headings that were emptied since `before`, unless these are written elsewhere now, or
 * others hang under them. The same list when there is no such heading.
 */
export function withoutStruckHeadings(app: AppWindow, outline: Bookmarks, before: Pages, written: Pages): Bookmarks {
  // Keyed by page and edit, as an edit id is looked up only within its own page.
  const former = new Map(before.flatMap(page => page.textEdits.map(edit => [`${page.id} ${edit.id}`, edit.text])));
  // An edit that was already blank before doesn't count; one that is new and blank does.
  const struck = new Set(
    written.flatMap(({ id, textEdits }) =>
      textEdits.flatMap(edit =>
        !edit.text.trim() && former.get(`${id} ${edit.id}`)?.trim() !== '' ? `${id} ${plain(edit.original)}` : [],
      ),
    ),
  );
  if (struck.size === 0) return outline;

  const read = app.get(readParagraphs);
  const texts = written.flatMap(page => [
    ...page.textEdits.map(({ text }) => text),
    ...page.objects.map(object => (object.kind === 'text' ? object.text : '')),
    ...(paragraphsOf(read, page) ?? []).map(block => textNow(page, block)),
  ]);
  const isWritten = (title: string) => texts.some(text => plain(text).includes(title));
  // Children are filtered first, so a struck heading whose children all go here can go too.
  function left(bookmarks: Bookmarks): Bookmarks {
    const kept = bookmarks.flatMap(bookmark => {
      const children = left(bookmark.children);
      const title = plain(bookmark.title);
      if (!children.length && struck.has(`${bookmark.pageId} ${title}`) && !isWritten(title)) return [];
      return children === bookmark.children ? bookmark : { ...bookmark, children };
    });
    // An unchanged branch keeps its identity, on which the comparison of `children` above relies.
    return kept.length < bookmarks.length || kept.some((bookmark, at) => bookmark !== bookmarks[at]) ? kept : bookmarks;
  }
  return left(outline);
}
