import { createReadStream } from 'node:fs';
import { dirname } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { crc32 } from 'node:zlib';
import type { FileVersion } from '../../core/saving/fileVersion';
import { compact } from '../../shared/compact';
import { inTime } from '../files/inTime';
import { type FileOps, type FileState, systemFiles } from './fileOps';
import { codeOf, WriteError } from './writeError';

/** In ms: what is written within the same tick of a file system's clock gets the same date. */
const TICK_MS = 20;
const COARSE_TICK_MS = 2000;
/** In ms. The disk of a server that sleeps takes as long to turn; one that hangs might never answer. */
export const LONGEST_LOOK = 20_000;

/** Takes the content piece by piece, and lets other work go on between two. */
export async function checksumOf(content: Iterable<Uint8Array> | AsyncIterable<Uint8Array>) {
  let sum = 0;
  for await (const piece of content) {
    sum = crc32(piece, sum);
    await setImmediate();
  }
  return sum;
}
const checksumAt = (path: string) => checksumOf(createReadStream(path, { highWaterMark: 1 << 20 }));

const stampOf = ({ modified, changed, inode }: FileState) => [modified, changed, inode].join(' ');

/** The next change could get the same date. Some file systems keep whole seconds, or every other one. */
export function isFresh({ modified }: FileState) {
  const tick = modified % 1_000_000_000n ? TICK_MS : COARSE_TICK_MS;
  return Math.abs(Date.now() - Number(modified / 1_000_000n)) < tick;
}

/** `state` must not be later than the content of which the checksum is. */
export function versionOf(state: FileState, device: string, checksum?: number): FileVersion {
  const isSure = checksum === undefined || !isFresh(state);
  return compact({ device, size: state.size, stamp: isSure ? stampOf(state) : undefined, checksum });
}

/** What the file is now; nothing for a missing one. */
async function presentState(ops: FileOps, path: string) {
  try {
    // A network folder may answer from memory until the file is opened.
    const file = await ops.read(path).catch(() => undefined);
    await file?.close();
    return await ops.stat(path);
  } catch (error) {
    if (codeOf(error) !== 'ENOENT') throw error;
  }
}

/** Of the file that a path leads to, or of its absence. Its content is not read. */
export const presentVersion = (path: string, ops = systemFiles) => inTime(lookAt(path, ops), LONGEST_LOOK);

async function lookAt(path: string, ops: FileOps): Promise<FileVersion> {
  const target = await ops.follow(path);
  const { device } = await ops.stat(dirname(target));
  const state = await presentState(ops, target);
  return state ? versionOf(state, device) : { device, size: null };
}

/**
 * Fails unless the file is still in this state. Its content is read only where size and dates leave a doubt. Without
 * `patience` it waits for a slow server: a save that is under way must not fail for that.
 */
export async function checkVersion(path: string, version: FileVersion, ops = systemFiles, patience?: number) {
  const find = async () => {
    const target = await ops.follow(path);
    return { target, state: await presentState(ops, target) };
  };
  const { target, state } = await (patience ? inTime(find(), patience) : find());
  await checkState(target, state, version, ops);
}

/**
 * Checks a file that has just been looked at; nothing stands for a missing one. Gives the version as it can be told
 * from now on.
 */
export async function checkState(
  target: string,
  state: FileState | undefined,
  version: FileVersion,
  ops: FileOps,
): Promise<FileVersion> {
  const { device, size, stamp, checksum } = version;
  if (state && size === state.size && stamp === stampOf(state)) return version;
  const refusal = { stage: 'check', attempts: 0 } as const;
  if (!state) {
    // What was mounted here is gone. A file written now would lie hidden beneath once it is back.
    const isThere = (await ops.stat(dirname(target))).device === device;
    if (!isThere) throw new WriteError({ ...refusal, reason: 'folderMissing', code: 'ENODEV' });
    if (size === null) return version;
    const found = { device, size: null };
    throw new WriteError({ ...refusal, reason: 'fileGone', code: 'ENOENT', found });
  }
  const present = await checksumAt(target);
  if (size === state.size && checksum === present) return versionOf(state, device, present);
  const found = versionOf(state, device, present);
  throw new WriteError({ ...refusal, reason: 'changed', code: 'ECHANGED', found });
}
