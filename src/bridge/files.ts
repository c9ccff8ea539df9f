import type { FileVersion } from '../core/saving/fileVersion';
import type { LeanFile } from './leanFile';
import { type Argument, bytes, flag, given, listOf, local, number, optional, path, request, text } from './member';

/** A file that the core read for a page. */
export interface ReadFile {
  /** As given; the dialogs give absolute paths. */
  path: string;
  name: string;
  bytes: Uint8Array;
  version?: FileVersion;
}
export interface FileFilter {
  name: string;
  /** Without their dot. */
  extensions: string[];
}
export interface FileFacts {
  size: number;
  /** Milliseconds since 1 January 1970. */
  modified: number;
}
/** Of how many files the core tells something at once. */
export const MOST_ASKED = 500;
/** Why a file could not be read: it is no longer there, another program or its rights keep it, or anything else. */
export type Unread = 'gone' | 'locked' | 'broken';
export interface NewFile {
  name: string;
  bytes: Uint8Array;
}

/** Files that are being prepared in a folder. */
export interface PreparedFiles {
  token: string;
  folder: string;
  /** Bytes that the user may still write on its disk; null when unknown. */
  free: number | null;
}

const fileFilter: Argument<FileFilter> = value => {
  const { name, extensions }: Partial<FileFilter> = Object(value);
  return { name: text()(name), extensions: listOf(text())(extensions) };
};
/** A file that the core keeps itself. */
export const fileWithBytes: Argument<NewFile> = value => {
  const file: Partial<NewFile> = Object(value);
  return { name: text()(file.name), bytes: bytes(file.bytes) };
};
/** The extensions that the user lets open besides the usual ones. */
const addedTypes = listOf(path, 100);

export const fileMembers = {
  /** title, several allowed, start folder → files read; empty when cancelled */
  openPdfs: request(text(), flag, optional(path)).answers<ReadFile[]>(),
  /** title, filters, several allowed, start folder → files read; empty when cancelled */
  openFiles: request(text(), listOf(fileFilter), flag, optional(path)).answers<ReadFile[]>(),
  /** title, extensions, several allowed → files read; empty when cancelled or when another image dialog is open */
  pickImages: request(text(), listOf(text()), flag).answers<ReadFile[]>(),
  /** paths → files read, in the order of the paths */
  readFiles: request(listOf(path)).answers<ReadFile[]>(),
  /** path → all but its pictures, for work that goes through thousands of files: none is noted in the journal */
  fileContent: request(path).answers<LeanFile | Unread>(),
  /** paths → a flag for each of the first MOST_ASKED, true when it no longer exists */
  missingFiles: request(listOf(path, MOST_ASKED)).answers<boolean[]>(),
  /** paths → facts of each of the first MOST_ASKED, or null */
  fileInfo: request(listOf(path, MOST_ASKED)).answers<(FileFacts | null)[]>(),
  showInFolder: request(path).answers<void>(),
  showFolder: request(path).answers<void>(),
  /** suggested name or path, filters → path, or null when cancelled */
  chooseSavePath: request(text(), optional(listOf(fileFilter))).answers<string | null>(),
  /** title, filters, several allowed, start folder → paths; empty when cancelled */
  pickPaths: request(text(), listOf(fileFilter), flag, optional(path)).answers<string[]>(),
  /** title, start folder → folder, or null when cancelled */
  pickFolder: request(text(), optional(path)).answers<string | null>(),
  /** title, names of the files to come, start folder → null when cancelled */
  prepareFiles: request(text(), listOf(text()), optional(path)).answers<PreparedFiles | null>(),
  /** token, position of the file, the next of its bytes */
  addToFile: request(text(), number, given<Uint8Array>()).answers<void>(),
  /** token; all the files take their places, or none does */
  placeFiles: request(text()).answers<void>(),
  /** token */
  dropFiles: request(text()).answers<void>(),
  /** name, bytes, extensions that the user added */
  openAttachment: request(path, given<Uint8Array>(), addedTypes).answers<void>(),
  /** path, extensions that the user added */
  openLinkedFile: request(path, addedTypes).answers<void>(),
  openDataFile: request(path).answers<void>(),
  /** name, bytes, program → the picture as that has saved it; null when it has not */
  editImageExternal: request(text(), given<Uint8Array>(), optional(text())).answers<Uint8Array | null>(),
  openExternal: request(text()).answers<void>(),
  /** The path on disk of a dropped file; empty when it has none. */
  pathForFile: local<(file: unknown) => string>(),
};
