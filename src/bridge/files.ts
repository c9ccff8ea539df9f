import { given, local, request } from './member';

/** A file that the core read for a page. */
export interface ReadFile {
  /** As given; the dialogs give absolute paths. */
  path: string;
  name: string;
  bytes: Uint8Array;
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
export interface NewFile {
  name: string;
  bytes: Uint8Array;
}

export const fileMembers = {
  /** title, start folder → files read; empty when cancelled */
  openPdfs: request(given<string>(), given<string | undefined>()).answers<ReadFile[]>(),
  /** title, filters, start folder → files read; empty when cancelled */
  openFiles: request(given<string>(), given<FileFilter[]>(), given<string | undefined>()).answers<ReadFile[]>(),
  /** title, extensions, several allowed → files read; empty when cancelled or when another image dialog is open */
  pickImages: request(given<string>(), given<string[]>(), given<boolean>()).answers<ReadFile[]>(),
  /** paths → files read, in the order of the paths */
  readFiles: request(given<string[]>()).answers<ReadFile[]>(),
  /** paths → one flag per path, true when it no longer exists */
  missingFiles: request(given<string[]>()).answers<boolean[]>(),
  /** paths → facts of each of the first 500, or null */
  fileInfo: request(given<string[]>()).answers<(FileFacts | null)[]>(),
  showInFolder: request(given<string>()).answers<void>(),
  showFolder: request(given<string>()).answers<void>(),
  /** suggested name or path, filters → path, or null when cancelled */
  chooseSavePath: request(given<string>(), given<FileFilter[] | undefined>()).answers<string | null>(),
  /** title, filters → paths; empty when cancelled */
  pickPaths: request(given<string>(), given<FileFilter[]>()).answers<string[]>(),
  /** title → folder, or null when cancelled */
  pickFolder: request(given<string>()).answers<string | null>(),
  /** title, files → folder written to, or null when cancelled */
  saveFilesToFolder: request(given<string>(), given<NewFile[]>()).answers<string | null>(),
  /** name, bytes, extensions that the user added */
  openAttachment: request(given<string>(), given<Uint8Array>(), given<string[]>()).answers<void>(),
  /** path, extensions that the user added */
  openLinkedFile: request(given<string>(), given<string[]>()).answers<void>(),
  openDataFile: request(given<string>()).answers<void>(),
  openExternal: request(given<string>()).answers<void>(),
  /** The path on disk of a dropped file; empty when it has none. */
  pathForFile: local<(file: unknown) => string>(),
};
