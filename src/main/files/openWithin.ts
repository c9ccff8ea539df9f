import { constants } from 'node:fs';
import { type FileHandle, lstat, open, readlink, realpath } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { sameish } from '../../core/watchFolder/watchCandidate';
import { codedError } from '../saving/writeError';
import { isInside } from './pageAccess';

/** How a file is opened that may be a pipe, which would wait for its writer. Windows has none. */
export const READ_AT_ONCE = constants.O_RDONLY | (constants.O_NONBLOCK ?? 0);

/**
 * Opens what lies in a folder where others may write, who must get nothing else by it: a link that leads elsewhere is not
 * followed, even if it takes the place of it, or of a folder on the way, at the last moment.
 */
export async function openWithin(folder: string, path: string, kind: 'file' | 'folder' = 'file'): Promise<FileHandle> {
  if (!isInside(folder, path)) throw codedError('EACCES', `${path} is not in ${folder}`);
  const refuse = async () => {
    if (await linkOnWay(folder, path)) throw codedError('ELOOP', `${path} is a link`);
  };
  // First by its name: to open a link that leads to another server tells that one who asks.
  await refuse();
  const file = await open(path, READ_AT_ONCE);
  try {
    const found = await file.stat();
    if (!(kind === 'file' ? found.isFile() : found.isDirectory())) throw codedError('EINVAL', `${path} is no ${kind}`);
    const [real, opened] = await Promise.all([realpath(folder).catch(() => undefined), placeOf(file)]);
    // Some disks can't tell either.
    if (real === undefined || opened === undefined) await refuse();
    else if (sameish(opened) !== sameish(join(real, relative(folder, path))))
      throw codedError('ELOOP', `${path} leads to ${opened}`);
    return file;
  } catch (error) {
    await file.close();
    throw error;
  }
}

/** The first link on the way from the folder, whose own path may have some, to this path in it. */
export async function linkOnWay(folder: string, path: string): Promise<string | undefined> {
  let at = folder;
  for (const step of relative(folder, path).split(sep).filter(Boolean)) {
    at = join(at, step);
    const found = await lstat(at).catch(() => undefined);
    if (found?.isSymbolicLink()) return at;
  }
  return undefined;
}

/** Where it lies, whatever has happened to its path since it was opened; nothing where the system can't say. */
async function placeOf({ fd }: FileHandle) {
  if (process.platform !== 'win32') return readlink(`/proc/self/fd/${fd}`).catch(() => undefined);
  const { placeOfOpened } = await import('../system/windows/placeOfOpened');
  return placeOfOpened(fd);
}
