// The text indexes that this page uses. They are in the memory of a worker, and only as long as they are needed.
import type { IndexFile } from '../../../bridge/textIndex';
import { SaveFailure } from '../../../core/saving/saveFailure';
import type { IndexedContent } from '../../../core/search/embeddedIndex';
import type { FileHit, FolderSearchResult } from '../../../core/search/fileHits';
import { CONTENT_KEYS } from '../../../core/search/indexedKinds';
import type { Listing } from '../../../core/search/textIndex/indexChanges';
import { WORKSTATION_INDEX } from '../../../core/search/textIndex/indexPaths';
import type { IndexQuery } from '../../../core/search/textIndex/indexQuery';
import { contentOf, EMPTY_INDEX, type IndexSettings } from '../../../core/search/textIndex/indexSettings';
import type { ListedFile } from '../../../core/search/textIndex/memoryIndex';
import { fileName } from '../../../shared/fileName';
import { createQueue, type Queue } from '../../../shared/queue';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { handOver } from '../workers/handOver';
import type { IndexSummary, UpdateMode } from './indexKeeper';
import { inFileWorkers } from './inFileWorkers';
import { type StartedKeeper, startIndexKeeper } from './startIndexKeeper';

export interface IndexProgress {
  /** Files. */
  done: number;
  total: number;
  /** The path of the file that was begun last; empty at the end. */
  current: string;
}

export interface UpdateReport {
  index: IndexSummary;
  /** The next update tries them again. */
  unread: { name: string; message: string }[];
  /** Folders that could not be listed: what the index has of them stays. */
  unlisted: readonly string[];
}

/** During an update, an index is saved no more often than this, nor so often that saving takes a tenth of the time. */
const LEAST_BETWEEN_SAVES_MS = 10_000;
const SHARE_OF_SAVES = 10;
/** Between two reports. */
const REPORT_MS = 100;
/** A save is tried no more often: others may go on saving the same index. */
const MOST_ATTEMPTS = 10;

type IndexPlatform = Pick<Platform, 'textIndex' | 'batch' | 'hasChanged' | 'fileVersion'>;

export function createTextIndexes(platform: IndexPlatform) {
  const { textIndex } = platform;
  /** What the worker has. */
  const files = new Map<string, Pick<IndexFile, 'path' | 'version'>>();
  const queues = new Map<string, Queue>();
  let keeper: StartedKeeper | undefined;
  let lastSearch = 0;

  function gone() {
    keeper = undefined;
    files.clear();
  }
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

  /** As it is on the disk now: another tab or workstation may have changed it. */
  const read = (location: string) =>
    during(started =>
      inTurn(location, async () => {
        const file = files.get(location);
        const isCurrent = file && !(await platform.hasChanged(file.path, file.version));
        return isCurrent ? started.call('summary', location) : load(started, location);
      }),
    );

  /** Somebody else's changes are taken over first, and lost to nobody. */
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

  async function list({ folders, excluded = [] }: IndexSettings): Promise<Listing> {
    const listings = await Promise.all(folders.map(folder => textIndex.list(folder, excluded)));
    return {
      files: listings.flatMap(listing => listing.files),
      unlisted: listings.flatMap(listing => listing.unlisted),
    };
  }

  return {
    read,

    /** The file servers to which an update or a hit may lead. */
    servers: (location: string) =>
      during(async ({ call }) => {
        await read(location);
        return call('servers', location);
      }),

    /** Where no index is yet, or where the user gives up the one that is there. */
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

    /** Frees its memory. */
    forget(location: string) {
      if (files.delete(location)) void keeper?.call('forget', location);
    },

    /** Does what leads from one state to the other, whatever others have changed since. */
    change: (location: string, before: IndexSettings, after: IndexSettings) =>
      during(async ({ call }) => {
        await call('set', location, before, after);
        return save(location);
      }),

    /** Whether it has a file. */
    has: (location: string, path: string) =>
      during(async ({ call }) => {
        await read(location);
        return call('has', location, path);
      }),

    /**
     * Ends early with what has been read by then, once `signal` is aborted. With `changed`, only that file is read: what
     * the index had of it goes, whatever happens.
     */
    update: (
      location: string,
      mode: UpdateMode,
      onProgress: (progress: IndexProgress) => void,
      signal: AbortSignal,
      changed?: ListedFile,
    ): Promise<UpdateReport> =>
      during(async ({ call }) => {
        const { settings } = await read(location);
        const listing = changed ? { files: [changed], unlisted: settings.folders } : await list(settings);
        const stale = await call('compare', location, listing, mode);
        const saver = createSaver(() => save(location));
        const unread: UpdateReport['unread'] = [];
        /** They may be readable a minute later: what the index has of them stays. */
        const busy = new Set<ListedFile>();
        const kinds = contentOf(settings);
        const indexed = CONTENT_KEYS.filter(kind => kinds[kind]);
        let [done, current, reportedAt] = [0, '', 0];
        function report() {
          if (performance.now() - reportedAt < REPORT_MS) return;
          reportedAt = performance.now();
          onProgress({ done, total: stale.length, current });
        }
        report();

        await inFileWorkers<ListedFile, IndexedContent>(stale, {
          sizeOf: async ({ size }) => size,
          async read(file) {
            const content = await platform.batch.read(file.location);
            if (typeof content === 'string') busy.add(file);
            return content;
          },
          ask: (call, _file, { bytes, gaps }) => call('extract', handOver(bytes), gaps, kinds),
          onStart(file) {
            current = file.location;
            report();
          },
          onEnd(index, answer) {
            const file = stale[index] as ListedFile;
            done++;
            report();
            if (!(answer instanceof Error)) saver.needs(call('put', location, file, answer, indexed));
            else {
              unread.push({ name: fileName(file.location), message: answer.message });
              if (changed || !busy.has(file)) saver.needs(call('putUnread', location, file));
            }
            saver.offer();
          },
          signal: AbortSignal.any([signal, saver.failed]),
        }).catch(error => {
          if (!signal.aborted) throw error;
        });
        onProgress({ done, total: stale.length, current: '' });
        if (done > 0) await call('sort', location);
        if (!changed) {
          const before = await call('summary', location);
          const updated = new Date().toISOString();
          await call('set', location, before.settings, { ...before.settings, updated });
        }
        return { index: await save(location), unread, unlisted: listing.unlisted };
      }),

    /** Once `signal` is aborted, what has been found is the answer. */
    search: (locations: readonly string[], query: IndexQuery, signal?: AbortSignal): Promise<FolderSearchResult> =>
      during(async ({ call, searches }) => {
        const errors: FolderSearchResult['errors'] = [];
        for (const location of locations)
          await read(location).catch(({ message }) => errors.push({ name: nameOf(location), message }));
        const id = ++lastSearch;
        const hits: FileHit[] = [];
        searches.set(id, found => {
          for (const hit of found) {
            const { location = '' } = hits.at(-1) ?? {};
            // One text for all hits of a file is compared at once.
            hits.push(hit.location === location ? { ...hit, location } : hit);
          }
        });
        const stop = () => void call('stop', id);
        signal?.addEventListener('abort', stop);
        if (signal?.aborted) stop();
        try {
          const result = await call('search', id, locations, query);
          return { ...result, hits, errors: [...errors, ...result.errors] };
        } finally {
          signal?.removeEventListener('abort', stop);
          searches.delete(id);
        }
      }),
  };
}

export type TextIndexes = ReturnType<typeof createTextIndexes>;

const nameOf = (location: string) => (location === WORKSTATION_INDEX ? t('Index du poste') : fileName(location));

/** Saves now and then while there is more to come. */
function createSaver(save: () => Promise<unknown>) {
  const failure = new AbortController();
  let isSaving = false;
  let nextAt = performance.now() + LEAST_BETWEEN_SAVES_MS;
  async function run(begunAt: number) {
    isSaving = true;
    await save().catch(error => failure.abort(error));
    const now = performance.now();
    nextAt = now + Math.max(LEAST_BETWEEN_SAVES_MS, SHARE_OF_SAVES * (now - begunAt));
    isSaving = false;
  }
  return {
    failed: failure.signal,
    /** What is to be saved. */
    needs(work: Promise<unknown>) {
      work.catch(error => failure.abort(error));
    },
    offer() {
      const now = performance.now();
      if (!isSaving && now >= nextAt) void run(now);
    },
  };
}
