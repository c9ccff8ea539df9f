import { dirname } from 'node:path';
import { fileFacts } from '../files/fileFacts';
import { moveWithin } from '../files/moveWithin';
import { watchedFolderOf } from '../files/watchedFolders';
import { fillFreeName } from '../folders/freeNames';
import { removeResults, type Source } from './sources';

/** After a pause of that length its writer has given up. */
const LONGEST_PAUSE_MS = 2 * 60_000;

interface Converted {
  source: Source;
  location: string;
  at: number;
}

/**
 * Converted files that may have lacked their end. Some writers pause for longer than anybody waits, and go on without
 * noticing that the file was put away: it comes back then, to be converted whole.
 */
export function createGrowingFiles() {
  let files: Converted[] = [];
  let isLooking = false;

  async function bringBack({ source, location }: Converted) {
    if (location !== source.path) {
      const shared = watchedFolderOf(source.path) ?? dirname(source.path);
      await fillFreeName(source.path, free => moveWithin(shared, location, free));
    }
    await removeResults(source);
  }

  return {
    expect(source: Source, location: string) {
      files.push({ source, location, at: performance.now() });
    },
    async look() {
      if (isLooking) return;
      isLooking = true;
      const asked = files.filter(({ at }) => performance.now() - at < LONGEST_PAUSE_MS);
      files = [];
      for (const file of asked) {
        const facts = await fileFacts(file.location);
        if (!facts || facts.size <= file.source.size) files.push(file);
        // A file that can't come back stays where it is, with the results of what it was.
        else await bringBack(file).catch(() => {});
      }
      isLooking = false;
    },
  };
}
