import type { DocumentFile } from '../../../pdf/opening/source';

/** One file of a combination, with what is taken of it. */
export interface CombineItem {
  key: string;
  /** As shown; of an open document its title. */
  name: string;
  /** The file's bytes, where they are in hand, with the passwords that the user has given for it. */
  file?: DocumentFile;
  /** Where it lies on disk. It is read from there when there is no `file`. */
  location?: string;
  /** Pages as typed; blank for all. */
  range: string;
  /** The file's subfolder, "/" between the names: see `combinedBookmarks`. */
  folder?: string;
  /** The file is open elsewhere with unsaved changes, which are not taken. */
  stale?: boolean;
}

/** Where the combined pages go: into a new document, or into the one that is open. */
export type CombinePlace = 'new' | 'start' | 'end' | 'before' | 'after';

export interface CombineChoice {
  /** In the order of the result. */
  items: readonly CombineItem[];
  place: CombinePlace;
  /** From 1: the page of the open document for "before" and "after". */
  page: number;
  /** One bookmark for each file. */
  bookmarks: boolean;
  /** These bookmarks keep the extension of the file's name. */
  keepExtension: boolean;
  /** The new document is saved there at once. */
  destination?: { folder: string; name: string };
  /** The new document is finished by this creation profile. */
  profileId?: string | undefined;
}
