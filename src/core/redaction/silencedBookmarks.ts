import type { PageRef } from '../document/pageRef';
import type { Bookmark } from '../links/bookmarks';
import type { PDFPage } from '../pdf/pdflib';
import { glyphsUnder } from '../text/glyphsUnder';
import { salvagePageText } from '../text/readPageText';
import { cutOffLetters } from './cutOffLetters';
import { redactedAreas } from './redactedAreas';
import { type SilencedText, silencedText, silencedTitle } from './silenceTitles';

/** The bookmarks as a save will leave them: without the words that the zones of their pages hide. */
export function silencedBookmarks(
  bookmarks: readonly Bookmark[],
  marked: readonly (readonly [record: PageRef, page: PDFPage])[],
): Bookmark[] {
  const texts = new Map(marked.map(([{ id, redactions }, page]) => [id, textUnder(page, redactions)]));
  const silence = (bookmark: Bookmark): Bookmark => {
    const text = texts.get(bookmark.pageId ?? '');
    const title = text ? silencedTitle(bookmark.title, text) : bookmark.title;
    return { ...bookmark, title, children: bookmark.children.map(silence) };
  };
  return bookmarks.map(silence);
}

function textUnder(page: PDFPage, zones: PageRef['redactions']): SilencedText {
  const text = salvagePageText(page);
  const letters = glyphsUnder(text, redactedAreas(page, zones));
  if (letters.size) for (const letter of cutOffLetters(text, letters)) letters.add(letter);
  return silencedText(text, letters);
}
