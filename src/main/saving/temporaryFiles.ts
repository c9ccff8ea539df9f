import { randomBytes } from 'node:crypto';
import { basename, dirname } from 'node:path';
import { type FileOps, systemFiles } from './fileOps';
import type { Rewrite } from './inPlace';
import { codeOf } from './writeError';

const OWN_NAME = /^~ostrel-[a-z\d]+\.tmp$/;
const REMOVAL_WAITS = [150, 300, 450];

/** A name that no other file has: the time and chance. */
export const uniqueName = (separator = '') => `${Date.now().toString(36)}${separator}${randomBytes(4).toString('hex')}`;
export const tempName = () => `~ostrel-${uniqueName()}.tmp`;
export const isOwnTemp = (path: string) => OWN_NAME.test(basename(path));

interface Register {
  remove(path: string): void;
}

/** Removes a file that may still be held for a moment. One that resists stays in the register, for the next start. */
export async function discard(
  path: string,
  { ops, sleep, registry }: Pick<Rewrite, 'ops' | 'sleep'> & { registry: Register | undefined },
) {
  for (const waitMs of [...REMOVAL_WAITS, null]) {
    if (await isRemoved(ops, path)) return registry?.remove(path);
    if (waitMs !== null) await sleep(waitMs);
  }
}

/** Removes what interrupted writes have left, and nothing else. Returns what could not be removed. */
export async function removeLeftovers(paths: readonly string[], ops = systemFiles): Promise<string[]> {
  const kept: string[] = [];
  for (const path of paths) if (isOwnTemp(path) && !(await isRemoved(ops, path))) kept.push(path);
  return kept;
}

/** What lay on a disk that is no longer there comes back with it. */
const isRemoved = (ops: FileOps, path: string) =>
  ops.unlink(path).then(
    () => true,
    error => codeOf(error) === 'ENOENT' && exists(ops, dirname(path)),
  );

const exists = (ops: FileOps, path: string) =>
  ops.stat(path).then(
    () => true,
    () => false,
  );
