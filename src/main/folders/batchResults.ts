import { randomUUID } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { WrittenResult } from '../../bridge/folders';
import { pathKey } from '../../shared/pathKey';
import { reasonOf } from '../../shared/reasonOf';
import { realTarget } from '../files/pageAccess';
import { t } from '../i18n';
import { WriteError } from '../saving/writeError';
import { onPageLost } from '../shell/onPageLost';
import type { View } from '../shell/shell';
import { stayAwake } from '../tools/stayAwake';
import { nameAlone } from './targetIn';
import { writeNewFile } from './writeNewFile';

interface Batch {
  owner: View;
  /** The files that it works on and those that it has written, as `identitiesOf` tells them. */
  own: Promise<Set<string>>;
  release(): void;
}

/** What batches write. A result never replaces a file that its batch works on, nor another result of it. */
export function createBatchResults() {
  const batches = new Map<string, Batch>();
  let letSleep = () => {};

  function end(token: string) {
    batches.get(token)?.release();
    if (batches.delete(token) && batches.size === 0) letSleep();
  }

  return {
    begin(owner: View, files: readonly string[]): string {
      const token = randomUUID();
      // Many run at night.
      if (batches.size === 0) letSleep = stayAwake();
      const own = Promise.all(files.map(identitiesOf)).then(all => new Set(all.flat()));
      batches.set(token, { owner, own, release: onPageLost(owner, () => end(token)) });
      return token;
    },

    async write(
      page: View,
      token: string,
      { folder, name, bytes, overwrite }: { folder: string; name: string; bytes: unknown; overwrite: boolean },
    ): Promise<WrittenResult> {
      const batch = batches.get(token);
      if (batch?.owner !== page) throw new Error(t('Enregistrement interrompu : recommencez.'));
      try {
        if (!overwrite) return { name: await writeNewFile(folder, name, bytes) };
        const own = await batch.own;
        const present = await identitiesOf(join(folder, nameAlone(name)));
        const mayReplace = !present.some(identity => own.has(identity));
        // Another result may be on its way to the same place.
        for (const identity of present) own.add(identity);
        const written = await writeNewFile(folder, name, bytes, mayReplace);
        for (const identity of await identitiesOf(join(folder, written))) own.add(identity);
        return { name: written };
      } catch (error) {
        return { error: reasonOf(error), isFolderLost: isFolderLost(error) };
      }
    },

    end(page: View, token: string) {
      if (batches.get(token)?.owner === page) end(token);
    },
  };
}

/** The next file would fail there too. */
function isFolderLost(error: unknown) {
  const cause = error instanceof Error ? error.cause : undefined;
  if (!(cause instanceof WriteError)) return false;
  const { reason, stage } = cause;
  return ['diskFull', 'folderMissing', 'network'].includes(reason) || (reason === 'rights' && stage === 'temp');
}

/** One file has many paths: in other letters, by a link, on a drive that stands for a network folder. */
async function identitiesOf(path: string): Promise<string[]> {
  const [target, state] = await Promise.all([realTarget(path), stat(path, { bigint: true }).catch(() => undefined)]);
  // Some network folders number no files.
  return state?.ino ? [pathKey(target), `${state.dev} ${state.ino}`] : [pathKey(target)];
}
