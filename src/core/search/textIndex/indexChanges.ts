import { pathKey } from '../../../shared/pathKey';
import { CONTENT_KEYS } from '../indexedKinds';
import { isUnder } from './indexPaths';
import { contentOf } from './indexSettings';
import type { ListedFile, MemoryIndex } from './memoryIndex';

/** What the folders of an index hold. */
export interface Listing {
  files: readonly ListedFile[];
  /** Folders that could not be listed, or not to their end: a network may be away. */
  unlisted: readonly string[];
}

/** Some file systems keep times less exactly than others, in ms. */
const SAME_TIME = 1;

/**
 * `stale` has to be read, in the order of the listing; `gone` are the keys of files that are no more. What could not be
 * listed is not gone.
 */
export function indexChanges({ settings, files }: MemoryIndex, { files: listed, unlisted }: Listing) {
  const kinds = contentOf(settings);
  const wanted = CONTENT_KEYS.filter(kind => kinds[kind]);
  const present = new Set<string>();
  const stale = listed.filter(({ location, size, mtime }) => {
    const key = pathKey(location);
    if (present.has(key)) return false;
    present.add(key);
    const known = files.get(key);
    return (
      // A file that was busy may not be so any more.
      !known?.isRead ||
      known.size !== size ||
      Math.abs(known.mtime - mtime) > SAME_TIME ||
      wanted.some(kind => !known.indexed.includes(kind))
    );
  });
  const { excluded = [] } = settings;
  const mayBeThere = (location: string) =>
    unlisted.some(folder => isUnder(location, folder)) && !excluded.some(folder => isUnder(location, folder));
  const gone = Array.from(files).flatMap(([key, { location }]) =>
    present.has(key) || mayBeThere(location) ? [] : key,
  );
  return { stale, gone };
}
