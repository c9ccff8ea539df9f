import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { profileFolder } from '../profile';
import { createRegistry } from '../saving/registry';

/**
 * Folders that hold something of a user's document while it is worked on. A folder of the profile lists them: what an
 * abrupt end of the program has left is removed at its next start, if `isOwn` knows the path.
 */
export function workFolders(register: string, isOwn: (path: string) => boolean) {
  const registry = () => createRegistry(join(profileFolder(), register));
  /** A folder that can't be removed now goes at the next start. */
  const remove = (folder: string) =>
    rm(folder, { recursive: true, force: true, maxRetries: 5 }).then(
      () => registry().remove(folder),
      () => {},
    );
  return {
    add: (folder: string) => registry().add(folder),
    remove,
    removeLeft: () => Promise.all(registry().list().filter(isOwn).map(remove)),
  };
}
