// What an index keeps of its files, besides the text of their pages.
import { compact } from '../../shared/compact';
import type { IndexedContent } from './embeddedIndex';

/** In the order in which indexes list them. */
export const CONTENT_KEYS = ['bookmarks', 'comments', 'attachments', 'signatures', 'fields', 'metadata'] as const;
export type ContentKind = (typeof CONTENT_KEYS)[number];

/** Properties are always kept, for the criteria: "metadata" says whether words are looked for in them. */
export type IndexContentFlags = Readonly<Record<ContentKind, boolean>>;

export const FULL_CONTENT: IndexContentFlags = {
  bookmarks: true,
  comments: true,
  attachments: true,
  signatures: true,
  fields: true,
  metadata: true,
};

/** Of an index that does not say. */
export const LEGACY_CONTENT: IndexContentFlags = {
  bookmarks: false,
  comments: true,
  attachments: false,
  signatures: false,
  fields: false,
  metadata: false,
};

/** What an index keeps of a document that carries its own. */
export const fromEmbedded = (content: IndexedContent, kinds: IndexContentFlags): IndexedContent =>
  compact({
    pages: content.pages,
    props: content.props,
    comments: kinds.comments ? content.comments : undefined,
    bookmarks: kinds.bookmarks ? content.bookmarks : undefined,
    attachments: kinds.attachments ? content.attachments : undefined,
    signatures: kinds.signatures ? content.signatures : undefined,
    fields: kinds.fields ? content.fields : undefined,
  });
