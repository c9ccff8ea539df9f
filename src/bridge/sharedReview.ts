import { flag, given, listOf, path, request, text } from './member';

/** What a participant has published: he has several files where a cloud client has made copies. */
export interface ReviewFile {
  /** Another stamp as soon as the file is another. */
  stamp: string;
  /** ISO date of its last write. */
  updated: string;
  /** Null for a file that the page has already, or is to ask for once it has the others. */
  json: string | null;
}

export interface ReviewFileEntry {
  name: string;
  /** In ms since 1970. */
  mtime: number;
  size: number;
}

/** All but the first two fail for a folder that the user has not agreed to: nothing of it is touched. */
export const sharedReviewMembers = {
  /** title, folder to begin in → a common folder that the user chooses, and so agrees to; null when he cancels */
  reviewFolderPick: request(text(), path).answers<string | null>(),
  /**
   * folder that a document names, again → the same if the user agrees to it, or the one that he has chosen in its place; null
   * when he doesn't agree. He is asked once, and after a "no" only when `again` says so.
   */
  reviewFolderAgree: request(path, flag).answers<string | null>(),
  /** folder, review id → the common folder that has the review: this one, or another that the user has agreed to */
  reviewFolderFind: request(path, text()).answers<string>(),
  /** folder, review id: fails when the folder hasn't the review */
  reviewFolderCheck: request(path, text()).answers<void>(),
  /** folder, review id, author, stamps of the files that the page has → those of all participants, the author too */
  reviewSync: request(path, text(), text(), listOf(text())).answers<ReviewFile[]>(),
  /** folder, review id, author, JSON text: his file from now on */
  reviewPublish: request(path, text(), text(), text()).answers<void>(),
  /** folder, relative path, text or bytes */
  reviewFileWrite: request(path, text(), given<string | Uint8Array>()).answers<void>(),
  /** folder, relative path, as bytes → null for a file that is missing or can't be read */
  reviewFileRead: request(path, text(), flag).answers<string | Uint8Array | null>(),
  /** folder, relative path of a folder → its files; none for one that is missing or can't be read */
  reviewFileList: request(path, text()).answers<ReviewFileEntry[]>(),
  /** folder, relative path. One that is gone is no failure. */
  reviewFileRemove: request(path, text()).answers<void>(),
};
