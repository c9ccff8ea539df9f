import { copyFile, open, rename, rm, stat, unlink, utimes } from 'node:fs/promises';
import { dirname } from 'node:path';
import { fillFreeName } from '../../folders/freeNames';
import { inspectTargets } from '../../folders/inspectTargets';
import { targetIn } from '../../folders/targetIn';
import { codedError, codeOf } from '../../saving/writeError';

/** What is still being copied bears another name: after an abrupt end nobody takes it for a print. */
export const HALF_THERE = '.part';

/** Moves a print into the folder, under a free name and with its time. Returns its new path. */
export async function takeInto(folder: string, print: string, name: string): Promise<string> {
  const taken = await fillFreeName(targetIn(folder, name), free => move(print, free));
  if (!taken) throw new Error(`no name is free for ${name}`);
  return taken;
}

async function move(from: string, to: string) {
  try {
    return await rename(from, to);
  } catch (error) {
    if (codeOf(error) !== 'EXDEV') throw error;
  }
  const { size, atime, mtime } = await stat(from);
  const { free } = await inspectTargets(dirname(to), []);
  if (free !== null && free < size) throw codedError('ENOSPC', 'no room for the print');
  const half = to + HALF_THERE;
  try {
    await copyFile(from, half);
    await utimes(half, atime, mtime);
    await flush(half);
    await rename(half, to);
    // The programs of two users may copy it at the same moment: it is his who removes it.
    await unlink(from);
  } catch (error) {
    await Promise.all([half, to].map(path => rm(path, { force: true })));
    throw error;
  }
}

/** A power cut must not take the copy once the original is gone. */
async function flush(path: string) {
  const file = await open(path, 'r+');
  try {
    await file.sync();
  } finally {
    await file.close();
  }
}
