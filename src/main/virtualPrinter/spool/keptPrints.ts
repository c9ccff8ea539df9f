import { mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';
import { link, lstat, readdir, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { removePatiently } from '../../files/removePatiently';
import { numberedPath } from '../../folders/freeNames';
import { codeOf } from '../../saving/writeError';
import { inboxFolder, takeIntoInbox } from './printInbox';
import { HALF_THERE, moveInto, takeInto } from './takeInto';

/**
 * The prints without an answer lie in the profile, since systems and their administrators empty temporary folders. What
 * is there has no answer yet, however the program ended. The inbox names the same files.
 */
export function createKeptPrints(profile: string) {
  const folder = join(profile, 'impressions-en-attente');

  return {
    /** Takes a print out of the printer's folder and returns its new path. */
    async take(print: string, name: string): Promise<string> {
      try {
        mkdirSync(folder, { recursive: true });
        const kept = await takeInto(folder, print, name);
        await linkIntoInbox(kept).catch(() => {});
        return kept;
      } catch {
        // The profile may be full, or have a limit.
        return takeIntoInbox(print, name);
      }
    },

    /**
     * The prints of an earlier run. What its end has left half done is removed: that print is still in the printer's
     * folder.
     */
    list(): string[] {
      return namesIn(folder)
        .map(name => join(folder, name))
        .filter(path => {
          const isWhole = !path.endsWith(HALF_THERE) && !!statSync(path, { throwIfNoEntry: false })?.size;
          if (!isWhole) rmSync(path, { force: true });
          return isWhole;
        });
    },

    /** For a print that has its answer: it stays for a week in the inbox. */
    async release(path: string) {
      if (dirname(path) !== folder) return;
      if ((await stat(path)).nlink > 1) await removePatiently(path);
      else await moveInto(await inboxFolder(), path, basename(path));
    },

    /** For a print whose PDF needs a password: nothing stays that anybody could read without. */
    async erase(path: string) {
      const { ino, dev } = await stat(path, { bigint: true });
      await removePatiently(path);
      const inbox = await inboxFolder();
      for (const name of await readdir(inbox)) {
        const other = join(inbox, name);
        const found = await lstat(other, { bigint: true });
        if (found.ino === ino && found.dev === dev) await removePatiently(other);
      }
    },
  };
}

/** Needs no room. On another disk the print comes into the inbox once it has its answer. */
async function linkIntoInbox(print: string) {
  const wanted = join(await inboxFolder(), basename(print));
  for (let number = 1; ; number++) {
    try {
      return await link(print, numberedPath(wanted, number));
    } catch (error) {
      if (codeOf(error) !== 'EEXIST') throw error;
    }
  }
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}
