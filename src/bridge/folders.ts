import { flag, given, listOf, message, path, request, text } from './member';

export interface FolderTargets {
  /** The names that the folder already has, as given. */
  existing: string[];
  /** Bytes that the user may still write on its disk; null when unknown. */
  free: number | null;
}

/** What became of a result of a batch. After `isFolderLost` its folder takes no other file either. */
export type WrittenResult = { name: string } | { error: string; isFolderLost: boolean };

export interface FolderTree {
  /** The first MOST_LISTED paths. */
  paths: string[];
  /** Folders that can't be read: what they hold is missing. */
  unread: string[];
}

/** Very large network folders are listed so far. */
export const MOST_LISTED = 5000;

export const folderMembers = {
  /** folder, extensions ("*" for every file), with its subfolders → the first MOST_LISTED paths in Explorer order */
  listFolder: request(path, listOf(text()), flag).answers<string[]>(),
  /** folder, extensions → the same with its subfolders, and which of all these can't be read; fails for a file */
  listTree: request(path, listOf(text())).answers<FolderTree>(),
  /** folder, name, bytes, overwrite → name written */
  writeNewFile: request(path, text(), given<Uint8Array>(), flag).answers<string>(),
  /** the files that a batch works on → token */
  beginBatch: request(listOf(path)).answers<string>(),
  /** token, folder, name, bytes, overwrite: yet it replaces neither a file of the batch nor another result of it */
  writeResult: request(text(), path, text(), given<Uint8Array>(), flag).answers<WrittenResult>(),
  /** token */
  endBatch: message(text()),
  /** folder: fails with a sentence when its files can't be listed, or none be written there */
  tryFolder: request(path).answers<void>(),
  /** folder, names */
  inspectTargets: request(path, listOf(text())).answers<FolderTargets>(),
  /** path → new path in the subfolder "Traités" */
  moveToProcessed: request(path).answers<string>(),
};
