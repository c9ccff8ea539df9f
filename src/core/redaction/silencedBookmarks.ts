import type { Bookmark } from '../document/bookmarks';
import type { PageRef } from '../document/pageRef';
import type { PDFPage } from '../pdf/pdflib';
import { salvagePageText } from '../text/readPageText';
import { redactedAreas } from './redactedAreas';
import { redactedLetters } from './redactedLetters';
import { type SilencedText, silencedText, silencedTitle } from './silenceTitles';
import { withContentZones } from './zones';

/** The bookmarks as a save will leave them: without the words that the zones of their pages hide. */
export function silencedBookmarks(
  bookmarks: readonly Bookmark[],
  marked: readonly (readonly [record: PageRef, page: PDFPage])[],
): Bookmark[] {
  const texts = new Map(
    marked.map(([record, page]) => [record.id, textUnder(page, withContentZones(record).record.redactions)]),
  );
  const silence = (bookmark: Bookmark): Bookmark => {
    const text = texts.get(bookmark.pageId ?? '');
    const title = text ? silencedTitle(bookmark.title, text) : bookmark.title;
    return { ...bookmark, title, children: bookmark.children.map(silence) };
  };
  return bookmarks.map(silence);
}

function textUnder(page: PDFPage, zones: PageRef['redactions']): SilencedText {
  const text = salvagePageText(page);
  return silencedText(text, redactedLetters(text, page, redactedAreas(page, zones)));
}
