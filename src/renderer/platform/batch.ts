import type { Desktop } from '../../bridge/contract';
import type { FileFilter } from '../../bridge/files';
import { fileName } from '../../shared/fileName';
import { openFolder } from './saveFolder';

/** A file that is read only when its turn comes. */
export interface FileReference {
  name: string;
  location: string;
}

/** What a folder gives. Of `unread` folders in it nothing is known. */
export interface FolderFiles {
  files: FileReference[];
  unread: string[];
}

/** For work on many files: folders, and pages that go from one document to another. */
export function batchServices(desktop: Desktop) {
  /** Extensions without their dot, "*" for every file. In the order of the Explorer, 5,000 at most. */
  const listFolder = async (folder: string, extensions: string[], recursive = false) =>
    (await desktop.listFolder(folder, extensions, recursive)).map(reference);
  /** The files of a folder with its subfolders. Fails for a file. */
  async function listTree(folder: string, extensions: string[]): Promise<FolderFiles> {
    const { paths, unread } = await desktop.listTree(folder, extensions);
    return { files: paths.map(reference), unread };
  }

  return {
    pickFiles: async (title: string, filters: FileFilter[], several = true) =>
      (await desktop.pickPaths(title, filters, several, openFolder())).map(reference),
    /** A file of a long list, without the data of its large pictures; or why it can't be read. */
    read: (location: string) => desktop.fileContent(location),
    /** Null when the user cancels. */
    pickFolder: (title: string, folder = openFolder()) => desktop.pickFolder(title, folder),
    listFolder,
    listTree,
    /** Which of the names the folder already has, and its free space. */
    inspectTargets: (folder: string, names: string[]) => desktop.inspectTargets(folder, names),
    /** Without `overwrite` a name that is taken gets a number. Returns the name written. */
    writeNewFile: (folder: string, name: string, bytes: Uint8Array, overwrite = false) =>
      desktop.writeNewFile(folder, name, bytes, overwrite),
    /** For the results of a batch. They replace neither one of its files nor each other: those get a free name. */
    async beginResults(files: string[]) {
      const token = await desktop.beginBatch(files);
      return {
        write: (folder: string, name: string, bytes: Uint8Array, overwrite = false) =>
          desktop.writeResult(token, folder, name, bytes, overwrite),
        end: () => desktop.endBatch(token),
      };
    },
    /** Moves a file into the subfolder "Traités" of its folder. Returns its new path. */
    moveToProcessed: (location: string) => desktop.moveToProcessed(location),
    showFolder: (folder: string) => desktop.showFolder(folder),
    openDataFile: (location: string) => desktop.openDataFile(location),
    setAlwaysOnTop: (on: boolean) => desktop.setAlwaysOnTop(on),

    /** Offers pages, as a PDF, to the document that they are dropped on. The token names them there. */
    pageClipPut: (token: string, pdf: Uint8Array, removedTexts: string[] = []) =>
      desktop.pageClipPut(token, pdf, removedTexts),
    pageClipGet: (token: string) => desktop.pageClipGet(token),
    pageClipRedacted: (token: string) => desktop.pageClipRedacted(token),
    /** `moved` when the pages shall leave the document that they come from. */
    pageClipDone: (token: string, moved: boolean) => desktop.pageClipDone(token, moved),
    pageClipOutcome: (token: string) => desktop.pageClipOutcome(token),

    /** The core keeps the files of copied comments until something else is copied. */
    async keepCopied(files: ReadonlyMap<string, Uint8Array>) {
      await desktop.copiedFilesAre([...files.keys()]);
      for (const [id, bytes] of files) await desktop.copiedFilePut(id, bytes);
    },
    copiedFile: (id: string) => desktop.copiedFileGet(id),
  };
}

const reference = (location: string): FileReference => ({ name: fileName(location), location });
