import { type FileHandle, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { codedError } from '../saving/writeError';
import { openWithin } from './openWithin';
import { renamePatiently } from './renamePatiently';

/**
 * Moves a file to a name that an empty file holds. Both lie in a folder where others may write, and where a link that takes
 * the place of a folder on the way must not have the user's own files moved there, or one of those to be lost elsewhere.
 */
export async function moveWithin(shared: string, from: string, to: string): Promise<void> {
  const held: FileHandle[] = [];
  /** A path of the folder that stays the same whatever happens to its name. */
  async function hold(folder: string) {
    const handle = await openWithin(shared, folder, 'folder');
    held.push(handle);
    return process.platform === 'linux' ? `/proc/self/fd/${handle.fd}` : folder;
  }
  try {
    // Windows lets nobody rename a folder of which a file is open.
    if (process.platform === 'win32') held.push(await openWithin(shared, from));
    const [source, target] = [await hold(dirname(from)), join(await hold(dirname(to)), basename(to))];
    if ((await stat(target)).size) throw codedError('EEXIST', `${to} is taken`);
    await renamePatiently(join(source, basename(from)), target);
  } finally {
    for (const handle of held) await handle.close();
  }
}
