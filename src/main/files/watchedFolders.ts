import type { FileHandle } from 'node:fs/promises';
import { codedError } from '../saving/writeError';
import { openWithin } from './openWithin';
import { isInside } from './pageAccess';

/** The latest last. Files of former ones may still be converted. */
const folders = new Set<string>();

/** From now on files of the folder can be opened by `openWatched`. */
export function watchOver(folder: string) {
  folders.delete(folder);
  folders.add(folder);
}

export const watchedFolderOf = (path: string) => [...folders].findLast(folder => isInside(folder, path));

/**
 * Opens a file that others have left for the program. What is made of it may go back to them, so it has to lie where it
 * seems to.
 */
export async function openWatched(path: string): Promise<FileHandle> {
  const folder = watchedFolderOf(path);
  if (folder === undefined) throw codedError('ENOENT', `${path} is in no watched folder`);
  return openWithin(folder, path);
}

export async function readWatched(path: string): Promise<Uint8Array> {
  const file = await openWatched(path);
  return file.readFile().finally(() => file.close());
}
