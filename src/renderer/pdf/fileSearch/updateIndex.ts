import type { IndexedContent } from '../../../core/search/embeddedIndex';
import { CONTENT_KEYS } from '../../../core/search/indexedKinds';
import type { Listing } from '../../../core/search/textIndex/indexChanges';
import { contentOf, type IndexSettings } from '../../../core/search/textIndex/indexSettings';
import type { ListedFile } from '../../../core/search/textIndex/memoryIndex';
import { fileName } from '../../../shared/fileName';
import type { Platform } from '../../platform/platform';
import { handOver } from '../workers/handOver';
import type { HeldIndexes } from './heldIndexes';
import type { IndexSummary, UpdateMode } from './indexKeeper';
import { inFileWorkers } from './inFileWorkers';
import type { StartedKeeper } from './startIndexKeeper';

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

interface Update {
  location: string;
  mode: UpdateMode;
  onProgress(progress: IndexProgress): void;
  /** Ends it early, with what has been read by then. */
  signal: AbortSignal;
  /** The only file that is read: what the index had of it goes, whatever happens. */
  changed?: ListedFile | undefined;
}

type Needs = Pick<Platform, 'textIndex' | 'batch'>;

/** During an update, an index is saved no more often than this, nor so often that saving takes a tenth of the time. */
const LEAST_BETWEEN_SAVES_MS = 10_000;
const SHARE_OF_SAVES = 10;
/** Between two reports of the progress. */
const REPORT_MS = 100;

/** Brings an index in line with the files of its folders. */
export const updateIndex = (held: HeldIndexes, platform: Needs, update: Update): Promise<UpdateReport> =>
  held.during(async ({ call }) => {
    const { location, mode, changed } = update;
    const { settings } = await held.read(location);
    const listing = changed ? { files: [changed], unlisted: settings.folders } : await listFolders(platform, settings);
    const stale = await call('compare', location, listing, mode);
    const { done, unread } = await readFiles(stale, settings, { held, platform, call, update });
    if (done > 0) await call('sort', location);
    if (!changed) {
      const before = await call('summary', location);
      const updated = new Date().toISOString();
      await call('set', location, before.settings, { ...before.settings, updated });
    }
    return { index: await held.save(location), unread, unlisted: listing.unlisted };
  });

async function listFolders({ textIndex }: Needs, { folders, excluded = [] }: IndexSettings): Promise<Listing> {
  const listings = await Promise.all(folders.map(folder => textIndex.list(folder, excluded)));
  return {
    files: listings.flatMap(listing => listing.files),
    unlisted: listings.flatMap(listing => listing.unlisted),
  };
}

interface Reading extends Pick<StartedKeeper, 'call'> {
  held: HeldIndexes;
  platform: Needs;
  update: Update;
}

/** Puts into the index what these files say. Answers how many were read or tried, and which could not be read. */
async function readFiles(
  stale: readonly ListedFile[],
  settings: IndexSettings,
  { held, platform, call, update: { location, onProgress, signal, changed } }: Reading,
) {
  const saver = createSaver(() => held.save(location));
  const progress = createProgress(stale.length, onProgress);
  const unread: UpdateReport['unread'] = [];
  /** They may be readable a minute later: what the index has of them stays. */
  const busy = new Set<ListedFile>();
  const kinds = contentOf(settings);
  const indexed = CONTENT_KEYS.filter(kind => kinds[kind]);

  await inFileWorkers<ListedFile, IndexedContent>(stale, {
    sizeOf: async ({ size }) => size,
    async read(file) {
      const content = await platform.batch.read(file.location);
      if (typeof content === 'string') busy.add(file);
      return content;
    },
    ask: (call, _file, { bytes, gaps }) => call('extract', handOver(bytes), gaps, kinds),
    onStart: file => progress.begin(file.location),
    onEnd(index, answer) {
      const file = stale[index] as ListedFile;
      progress.end();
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
  return { done: progress.finish(), unread };
}

/** Tells how far the files are, no more often than one can see. */
function createProgress(total: number, onProgress: Update['onProgress']) {
  let [done, current, reportedAt] = [0, '', 0];
  function report() {
    if (performance.now() - reportedAt < REPORT_MS) return;
    reportedAt = performance.now();
    onProgress({ done, total, current });
  }
  report();
  return {
    begin(location: string) {
      current = location;
      report();
    },
    end() {
      done++;
      report();
    },
    /** Answers how many files have ended. */
    finish() {
      onProgress({ done, total, current: '' });
      return done;
    },
  };
}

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
