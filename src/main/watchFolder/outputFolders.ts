import { statfs } from 'node:fs/promises';
import type { SaveCause } from '../../core/saving/saveFailure';
import { sameish } from '../../core/watchFolder/watchCandidate';
import { tryFolder } from '../folders/tryFolder';
import { t } from '../i18n';
import { WriteError } from '../saving/writeError';

/** Causes that concern all files, and pass. */
const OF_FOLDER: readonly SaveCause[] = ['folderMissing', 'rights', 'diskFull', 'network'];
/** Beside what is written. */
const SPARE_ROOM = 1024 ** 2;

interface Closed {
  reason: string;
  needed: number;
  isTrying?: boolean;
}

/**
 * Knows which output folders take nothing now. Files wait for them: whoever comes back after a night without the server
 * finds them converted, and not hundreds of failures.
 */
export function createOutputFolders() {
  const closed = new Map<string, Closed>();

  function close(folder: string, reason: string, needed = 0) {
    const sentence = t('{reason} — les fichiers attendent dans le dossier surveillé', { reason });
    closed.set(sameish(folder), { reason: sentence, needed });
    return sentence;
  }

  return {
    /** Why the folder is closed, when that is why a result of so many bytes could not be written. */
    async refuses(folder: string, error: unknown, needed: number) {
      const { cause, message } = error instanceof Error ? error : new Error(String(error));
      if (!(cause instanceof WriteError) || !OF_FOLDER.includes(cause.reason)) return undefined;
      return (await takes(folder, needed)) ? undefined : close(folder, message, needed);
    },
    doesNotAnswer: (folder: string) => close(folder, t('le dossier « {folder} » ne répond plus', { folder })),
    /** Empty for one that takes results, as far as is known. It is tried for the next time. */
    whyClosed(folder: string) {
      const key = sameish(folder);
      const found = closed.get(key);
      if (found && !found.isTrying) {
        found.isTrying = true;
        void takes(folder, found.needed).then(isOpen => {
          found.isTrying = false;
          if (isOpen && closed.get(key) === found) closed.delete(key);
        });
      }
      return found?.reason ?? '';
    },
  };
}
export type OutputFolders = ReturnType<typeof createOutputFolders>;

async function takes(folder: string, bytes: number) {
  try {
    await tryFolder(folder);
    const { bavail, bsize } = await statfs(folder);
    return bavail * bsize >= bytes + SPARE_ROOM;
  } catch {
    return false;
  }
}
