import { lstat, statfs } from 'node:fs/promises';
import { isAbsolute, join } from 'node:path';
import type { FolderTargets } from '../../bridge/folders';
import { nameAlone } from './targetIn';

/** Which of the names the folder already has, and the room on its disk. Never fails: what can't be told counts as free. */
export async function inspectTargets(folder: string, names: readonly string[]): Promise<FolderTargets> {
  // A server that is gone would otherwise be asked for every name.
  if (!isAbsolute(folder) || !(await exists(folder))) return { existing: [], free: null };
  const free = await statfs(folder).then(
    ({ bavail, bsize }) => bavail * bsize,
    () => null,
  );
  const taken = await Promise.all(names.map(name => exists(join(folder, nameAlone(name)))));
  return { existing: names.filter((_name, index) => taken[index]), free };
}

const exists = (path: string) =>
  lstat(path).then(
    () => true,
    () => false,
  );
