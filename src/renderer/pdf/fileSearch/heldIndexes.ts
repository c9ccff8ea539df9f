import type { IndexFile } from '../../../bridge/textIndex';
import { SaveFailure } from '../../../core/saving/saveFailure';
import { WORKSTATION_INDEX } from '../../../core/search/textIndex/indexPaths';
import { EMPTY_INDEX, type IndexSettings } from '../../../core/search/textIndex/indexSettings';
import { createQueue, type Queue } from '../../../shared/queue';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { handOver } from '../workers/handOver';
import { type StartedKeeper, startIndexKeeper } from './startIndexKeeper';

/** A save is tried no more often: others may go on saving the same index. */
const MOST_ATTEMPTS = 10;

export type HeldIndexes = ReturnType<typeof createHeldIndexes>;

/** The text indexes in the memory of a worker, which is there only as long as it is needed, and their files on the disk. */
export function createHeldIndexes(platform: Pick<Platform, 'textIndex' | 'hasChanged' | 'fileVersion'>) {
  const { textIndex } = platform;
  /** By location: the state of each file that the worker has. */
  const files = new Map<string, Pick<IndexFile, 'path' | 'version'>>();
  const queues = new Map<string, Queue>();
  let keeper: StartedKeeper | undefined;

  function gone() {
    keeper = undefined;
    files.clear();
  }
  /** Does work with the worker, which stays until its end. */
  function during<Result>(work: (keeper: StartedKeeper) => Promise<Result>) {
    keeper ??= startIndexKeeper(gone);
    const asked = keeper;
    return asked.during(() => work(asked));
  }
  /** What reads or writes the file of an index, one after the other. */
  function inTurn<Result>(location: string, work: () => Promise<Result>) {
    const queue = queues.get(location) ?? createQueue();
    queues.set(location, queue);
    return queue(work);
  }

  async function load({ call }: StartedKeeper, location: string) {
    const { parts, isNew, ...file } = await textIndex.load(location);
    let rank = 0;
    for await (const part of parts) await call('take', location, handOver(part), rank++);
    const summary = await call('read', location, isNew).catch(cause => {
      throw new Error(t('Index illisible ou introuvable à cet emplacement.'), { cause });
    });
    files.set(location, file);
    return summary;
  }

  /** Reads an index as it is on the disk now: another tab or workstation may have changed it. */
  const read = (location: string) =>
    during(started =>
      inTurn(location, async () => {
        const file = files.get(location);
        const isCurrent = file && !(await platform.hasChanged(file.path, file.version));
        return isCurrent ? started.call('summary', location) : load(started, location);
      }),
    );

  /** Writes an index. Somebody else's changes are taken over first, and lost to nobody. */
  const save = (location: string) =>
    during(started =>
      inTurn(location, async () => {
        for (let attempt = 1; ; attempt++) {
          const file = files.get(location);
          if (!file) throw new Error(t('Index illisible ou introuvable à cet emplacement.'));
          const { bytes, count } = await started.call('write', location);
          try {
            const version = await textIndex.save(file, bytes);
            files.set(location, { ...file, version });
            return await started.call('saved', location, count);
          } catch (error) {
            if (!(error instanceof SaveFailure) || attempt === MOST_ATTEMPTS) throw error;
            if (error.reason === 'changed') await load(started, location);
            // Nobody else has the index of the workstation.
            else if (error.reason === 'fileGone' && location === WORKSTATION_INDEX && error.found)
              files.set(location, { ...file, version: error.found });
            else throw error;
          }
        }
      }),
    );

  return {
    during,
    read,
    save,

    /** Makes an index where none is yet, or where the user gives up the one that is there. */
    create: (location: string, settings: IndexSettings) =>
      during(async ({ call }) => {
        await inTurn(location, async () => {
          await call('forget', location);
          await call('read', location, true);
          files.set(location, { path: location, version: await platform.fileVersion(location) });
          await call('set', location, EMPTY_INDEX, settings);
        });
        return save(location);
      }),

    /** Frees the memory that an index takes. */
    forget(location: string) {
      if (files.delete(location)) void keeper?.call('forget', location);
    },
  };
}
