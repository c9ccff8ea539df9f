/** What holds a text: a property of the document, a part of it, or what stands on a page. */
export type TraceKind =
  | 'fileName'
  | 'title'
  | 'subject'
  | 'author'
  | 'keywords'
  | 'property'
  | 'metadata'
  /** What cameras and programs have noted in a photograph. */
  | 'photo'
  | 'bookmark'
  | 'page'
  | 'comment'
  | 'field'
  | 'link'
  | 'attachment'
  | 'destination'
  | 'pageLabel'
  | 'layer'
  | 'tag'
  | 'script'
  /** Of a file that is no PDF. */
  | 'text'
  | 'other';

/** Where a removed word still stands. */
export interface Trace {
  word: string;
  /** It was removed in a few words, and not in a long passage. */
  isMeant: boolean;
  kind: TraceKind;
  /** All that is said there; absent where it is long. */
  text?: string;
  /** Indices of the pages on which it stands. */
  pages: number[];
  /** Of many that leave together, the names of those that tell it. */
  files?: readonly string[];
}

export interface TraceReport {
  traces: Trace[];
  /** Some words were looked for, all could be read, and none stands anywhere. */
  isClean: boolean;
  /** Indices of the pages that show something which can't be read. */
  unreadPages: number[];
  /** Some attached files can't be read. */
  hasAttachments: boolean;
}

export const nothingSought: TraceReport = { traces: [], isClean: false, unreadPages: [], hasAttachments: false };
