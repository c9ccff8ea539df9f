// A document can carry the text that folder searches need, so that they don't read its pages again.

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
  /** What it said then: `placeEmbeddedIndex` finds out what is true of it when the document is written. */
  content: IndexedContent;
}
