import { rename, rm, unlink, utimes, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { fillFreeName } from '../../folders/freeNames';
import { inspectTargets } from '../../folders/inspectTargets';
import { targetIn } from '../../folders/targetIn';
import { codedError, codeOf } from '../../saving/writeError';
import { openPrint, printFacts } from './printFile';

/** What is still being copied bears another name: after an abrupt end nobody takes it for a print. */
export const HALF_THERE = '.part';

/** In bytes. */
const PIECE = 1 << 20;

/** Moves a print into the folder, under a free name and with its time. Returns its new path. */
export async function takeInto(folder: string, print: string, name: string): Promise<string> {
  const taken = await fillFreeName(targetIn(folder, name), free => move(print, free));
  if (!taken) throw new Error(`no name is free for ${name}`);
  return taken;
}

async function move(from: string, to: string) {
  try {
    await rename(from, to);
  } catch (error) {
    if (codeOf(error) === 'EXDEV') return copy(from, to);
    throw error;
  }
  if (await printFacts(to)) return;
  await rm(to, { force: true });
  throw codedError('EINVAL', 'not a file');
}

async function copy(from: string, to: string) {
  const half = to + HALF_THERE;
  const print = await openPrint(from);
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
    await unlink(from);
  } catch (error) {
    await Promise.all([half, to].map(path => rm(path, { force: true })));
    throw error;
  } finally {
    await print.close();
  }
}
