// Whoever may write into the printer's folder must get nothing by it: a print may be signed in the name of its user without
// a window. So only plain files that no other user may change pass for prints. A link would lead to a file of the one
// who takes it, and a pipe would hold up whoever opens it.
import { type FileHandle, lstat, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import type { FileFacts } from '../../../bridge/files';
import { openWithin } from '../../files/openWithin';
import { codedError } from '../../saving/writeError';
import type { FileHolder } from '../../system/windows/fileHolder';

export const printFacts = (path: string): Promise<FileFacts | null> =>
  lstat(path).then(
    found => (found.isFile() ? { size: found.size, modified: found.mtimeMs } : null),
    () => null,
  );

/**
 * To look at it. Anybody may make the folder of a printer that isn't installed, and its parent: neither leads elsewhere.
 */
export const openPrint = (path: string) => openWithin(join(path, '../../..'), path);

/** The code of the error that tells it: others may change the print. */
export const EXPOSED = 'EXPOSED';

/** To take it. */
export async function openOwnPrint(path: string): Promise<FileHandle> {
  const print = await openPrint(path);
  const holder = await holderOf(print);
  if (holder === 'user' || holder === 'shared') return print;
  await print.close();
  throw codedError(holder === 'exposed' ? EXPOSED : 'EPERM', `the print is ${holder}`);
}

/** Off Windows the queue alone tells whose it is. */
export async function holderOf(print: FileHandle): Promise<FileHolder> {
  if (process.platform === 'win32') {
    const { holderOfOpened } = await import('../../system/windows/holderOfOpened');
    return holderOfOpened(print.fd);
  }
  const { uid, mode } = await print.stat();
  if (uid !== 0 && uid !== process.getuid?.()) return 'another';
  return mode & 0o022 ? 'exposed' : 'shared';
}

export async function removePrint(path: string) {
  if (process.platform !== 'win32') return unlink(path);
  const { deleteFile } = await import('../../system/windows/deleteFile');
  if (!deleteFile(path)) throw codedError('EPERM', 'the print can’t be deleted');
}
