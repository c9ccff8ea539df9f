import type { Desktop } from '../../bridge/contract';
import type { PlatformFile } from '../../bridge/documents';
import { type FileFilter, MOST_ASKED, type ReadFile } from '../../bridge/files';
import { IMPORT_EXTENSIONS } from '../../core/creation/fileKinds';
import { passes } from '../../shared/extensions';
import { t } from '../i18n';
import { openFolder } from './saveFolder';
import { SAVE_CHUNK } from './saving';
import { noteStored } from './storedBytes';

/** What a page takes from a drop. */
const DROPPED = { extensions: IMPORT_EXTENSIONS };

/** Every list that the user picks is empty when he cancels. */
export function fileServices(desktop: Desktop) {
  return {
    pickPdfs: async (title: string, several: boolean) =>
      (await desktop.openPdfs(title, several, openFolder())).map(platformFile),
    /** For files that are read where they open. */
    pickPaths: (title: string, filters: FileFilter[]) => desktop.pickPaths(title, filters, true, openFolder()),
    pickFiles: async (title: string, filters: FileFilter[], several: boolean) =>
      (await desktop.openFiles(title, filters, several, openFolder())).map(platformFile),
    /** Extensions without their dot. */
    pickImages: async (title: string, extensions: string[], several: boolean) =>
      (await desktop.pickImages(title, extensions, several)).map(platformFile),
    /** Fails with a sentence that names the file. */
    readFile: (location: string) => readFile(desktop, location),
    /** Empty for a dropped file that lies on no disk. */
    pathOfDropped: (file: File) => desktop.pathForFile(file),
    readDropped: (dropped: Iterable<File>) => readDropped(desktop, dropped),
    /** The dropped files whose type the program knows. */
    filesFromDrop: (dropped: Iterable<File>) =>
      readDropped(
        desktop,
        [...dropped].filter(file => passes(file.name, DROPPED)),
      ),

    prepareFiles: (title: string, names: string[]) => prepareFiles(desktop, title, names),
    /** For each path, whether its file no longer exists. */
    async missingFiles(locations: string[]) {
      const asked = Array.from({ length: Math.ceil(locations.length / MOST_ASKED) }, (_, index) =>
        desktop.missingFiles(locations.slice(index * MOST_ASKED, (index + 1) * MOST_ASKED)),
      );
      return (await Promise.all(asked)).flat();
    },
    /** Size and date of each of the first 500 files; null for one that can't be reached. */
    fileInfo: (locations: string[]) => desktop.fileInfo(locations),
    showInFolder: (location: string) => desktop.showInFolder(location),

    /** Opens it in its program. `addedTypes` are the extensions that the user allows besides the usual ones. */
    openAttachment: (name: string, bytes: Uint8Array, addedTypes: string[]) =>
      desktop.openAttachment(name, bytes, addedTypes),
    openLinkedFile: (path: string, addedTypes: string[]) => desktop.openLinkedFile(path, addedTypes),
    /** What the user makes of a picture in another program; null when it stays. It takes as long as he does. */
    editImageExternal: (name: string, bytes: Uint8Array, program: string) =>
      desktop.editImageExternal(name, bytes, program || undefined),
    /** A web or mail address. */
    openLink: (address: string) => desktop.openExternal(address),
  };
}

/**
 * Asks for a folder, and before files of these names are replaced there; null when the user cancels. The files can then
 * be made one after the other: nothing is seen of them before `place` puts them all there, or none.
 */
async function prepareFiles(desktop: Desktop, title: string, names: string[]) {
  const prepared = await desktop.prepareFiles(title, names, openFolder());
  if (!prepared) return null;
  const { token, folder, free } = prepared;
  return {
    folder,
    /** Bytes that the user may still write on its disk; null when unknown. */
    free,
    async add(index: number, bytes: Uint8Array) {
      for (let at = 0; at === 0 || at < bytes.length; at += SAVE_CHUNK)
        await desktop.addToFile(token, index, bytes.subarray(at, at + SAVE_CHUNK));
    },
    place: () => desktop.placeFiles(token),
    drop: () => desktop.dropFiles(token),
  };
}

export async function readFile(desktop: Desktop, location: string): Promise<PlatformFile> {
  const [file] = await desktop.readFiles([location]);
  return platformFile(file as ReadFile);
}

export function platformFile({ path, ...file }: ReadFile): PlatformFile {
  const read = { ...file, location: path };
  noteStored(read);
  return read;
}

const readDropped = (desktop: Desktop, dropped: Iterable<File>) =>
  Promise.all(
    Array.from(dropped, file => {
      const path = desktop.pathForFile(file);
      // The core knows the file again when it is saved.
      return path ? readFile(desktop, path) : readContent(file);
    }),
  );

async function readContent(file: File): Promise<PlatformFile> {
  const { name } = file;
  const content = await file.arrayBuffer().catch(cause => {
    throw new Error(
      t(
        '« {name} » ne peut pas être lu : il est peut-être ouvert dans un autre logiciel, ou vous n’avez pas le droit de le lire.',
        { name },
      ),
      { cause },
    );
  });
  return { name, bytes: new Uint8Array(content) };
}
