import { type FileHandle, open, rename, rm, utimes, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { fillFreeName } from '../../folders/freeNames';
import { inspectTargets } from '../../folders/inspectTargets';
import { targetIn } from '../../folders/targetIn';
import { codedError } from '../../saving/writeError';
import { openOwnPrint, removePrint } from './printFile';

/** What is still being copied bears another name: after an abrupt end nobody takes it for a print. */
export const HALF_THERE = '.part';

/** In bytes. */
const PIECE = 1 << 20;

/**
 * Takes a print out of the printer's folder into this one, under a free name and with its time. Returns its new path.
 * It is a copy with the rights of the folder: nobody who has the print open can change it any more.
 */
export const takeInto = (folder: string, print: string, name: string) => moveInto(folder, print, name, openOwnPrint);

/** The same with a print that is this user's already. */
export async function moveInto(
  folder: string,
  print: string,
  name: string,
  opened: (path: string) => Promise<FileHandle> = open,
): Promise<string> {
  const taken = await fillFreeName(targetIn(folder, name), async free => move(print, await opened(print), free));
  if (!taken) throw new Error(`no name is free for ${name}`);
  return taken;
}

async function move(from: string, print: FileHandle, to: string) {
  const half = to + HALF_THERE;
  try {
    const { size, mtimeMs, atime, mtime } = await print.stat();
    const { free } = await inspectTargets(dirname(to), []);
    if (free !== null && free < size) throw codedError('ENOSPC', 'no room for the print');
    // A power cut must not take the copy once the original is gone.
    await writeFile(half, print.createReadStream({ autoClose: false, highWaterMark: PIECE }), { flush: true });
    const now = await print.stat();
    if (now.size !== size || now.mtimeMs !== mtimeMs) throw codedError('EBUSY', 'the print is being changed');
    await utimes(half, atime, mtime);
    await rename(half, to);
    // The programs of two users may copy it at the same moment: it is his who removes it.
    await removePrint(from);
  } catch (error) {
    await Promise.all([half, to].map(path => rm(path, { force: true })));
    throw error;
  } finally {
    await print.close();
  }
}
