// What is found in files, whether they were read just now or are in an index.
import type { Excerpt } from './findInPage';

export type PropertyField =
  'title' | 'author' | 'subject' | 'keywords' | 'creator' | 'producer' | 'created' | 'modified' | 'custom';

/** A condition on the properties of a document. */
export interface PropertyCriterion {
  field: PropertyField;
  /** "before" and "after" for dates, the first two for texts. */
  op: 'contains' | 'notContains' | 'equals' | 'before' | 'after';
  /** A text, or a day as YYYY-MM-DD. */
  value: string;
  /** Of a custom property; without it, any of them. */
  name?: string;
}

/** As an index keeps them: dates are ISO texts in UTC. */
export interface StoredProps {
  title?: string;
  author?: string;
  subject?: string;
  keywords?: string;
  creator?: string;
  producer?: string;
  created?: string;
  modified?: string;
  custom?: Readonly<Record<string, string>>;
}

export type HitKind = 'text' | 'bookmark' | 'comment' | 'file' | 'attachment' | 'signature' | 'field' | 'property';

export interface FileHit {
  /** Of the file. */
  name: string;
  location: string;
  /** From 1; null for what is on no page. */
  pageNumber: number | null;
  kind: HitKind;
  excerpt: Excerpt;
}

export interface SearchGap {
  /** Mostly that of a file. */
  name: string;
  message: string;
  /** Nothing of this file has been searched. */
  isUnread?: true;
}

export interface FolderSearchResult {
  hits: FileHit[];
  /** Why something may not have been found. */
  errors: SearchGap[];
  stopped: boolean;
  /** Words that an index does not look for. */
  ignored?: string[];
}
