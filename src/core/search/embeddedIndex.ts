// A document can carry the text that folder searches need, so that they don't read its pages again.
import { compact } from '../../shared/compact';

export interface IndexedContent {
  /** A text for each page. */
  pages: readonly string[];
  comments?: readonly string[];
  /** Pages count from 1. */
  bookmarks?: readonly { title: string; page: number | null }[];
  attachments?: readonly string[];
  signatures?: readonly string[];
  fields?: readonly string[];
  props?: Readonly<Record<string, unknown>>;
}

export interface EmbeddedIndex {
  /** An ISO text. */
  created: string;
  /** The pages that the document had then. */
  pageIds: readonly string[];
  content: IndexedContent;
}

/**
 * The content for the pages that are saved; one added since has an empty text. Nothing of a page that is not saved may
 * stay: its bookmarks go, with the headings that may have stood above them, and as answers can't be traced to their
 * pages, an index that holds some gives null then. An extract doesn't have the document's attachments.
 */
export function placeEmbeddedIndex(
  index: EmbeddedIndex,
  pageIds: readonly string[],
  isExtract = false,
): IndexedContent | null {
  const { pages, comments, bookmarks, attachments, signatures, fields, props } = index.content;
  const oldRanks = new Map(index.pageIds.map((id, rank) => [id, rank]));
  const newNumbers = new Map<string | undefined, number>(pageIds.map((id, rank) => [id, rank + 1]));
  const isCut = index.pageIds.some(id => !newNumbers.has(id));
  if (isCut && (fields?.length || signatures?.length)) return null;

  const place = (texts: readonly string[]) => pageIds.map(id => texts[oldRanks.get(id) ?? -1] ?? '');
  return compact({
    pages: place(pages),
    comments: comments && place(comments),
    bookmarks: bookmarks?.flatMap(({ title, page }) => {
      const number = page === null && !isCut ? null : newNumbers.get(index.pageIds[(page ?? 0) - 1]);
      return number === undefined ? [] : [{ title, page: number }];
    }),
    attachments: isExtract ? undefined : attachments,
    signatures,
    fields,
    props,
  });
}
