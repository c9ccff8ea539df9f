// What the worker does that has the text indexes in its memory.
import { t } from '../../../core/i18n';
import { matchesCriteria } from '../../../core/search/criteria';
import type { IndexedContent } from '../../../core/search/embeddedIndex';
import type { FileHit, FolderSearchResult } from '../../../core/search/fileHits';
import type { ContentKind } from '../../../core/search/indexedKinds';
import { gunzip, gzip } from '../../../core/search/textIndex/gzip';
import { indexChanges, type Listing } from '../../../core/search/textIndex/indexChanges';
import { baseOf } from '../../../core/search/textIndex/indexPaths';
import type { IndexQuery } from '../../../core/search/textIndex/indexQuery';
import { EMPTY_INDEX, type IndexSettings, mergeSettings } from '../../../core/search/textIndex/indexSettings';
import {
  fileToKeep,
  type ListedFile,
  type MemoryIndex,
  readIndex,
  writeIndex,
} from '../../../core/search/textIndex/memoryIndex';
import { searchIndexes } from '../../../core/search/textIndex/searchIndexes';
import { fileName } from '../../../shared/fileName';
import { joinBytes } from '../../../shared/joinBytes';
import { pathKey } from '../../../shared/pathKey';
import { serverOf } from '../../../shared/serverOf';
import { handOver } from '../workers/handOver';
import { nextTask } from '../workers/nextTask';
import type { PageSide } from '../workers/workerMessages';

export type UpdateMode = 'update' | 'rebuild' | 'purge';

export interface IndexSummary {
  settings: IndexSettings;
  fileCount: number;
}

interface Kept {
  index: MemoryIndex;
  /** What has been changed since it was read or saved, to be done again to what somebody else has saved meanwhile. */
  changes: ((index: MemoryIndex) => void)[];
}

/** More hits help nobody, and would fill the memory of the page. */
const MOST_HITS = 100_000;
/** The page takes so many at a time without a pause that one could notice. */
const HITS_AT_ONCE = 500;
const LONGEST_WORK_MS = 50;

export interface IndexPage {
  onHits(search: number, hits: FileHit[]): Promise<void>;
}

export function createIndexKeeper({ ask }: PageSide<IndexPage>) {
  const kept = new Map<string, Kept>();
  const arriving = new Map<string, Uint8Array[]>();
  const stopped = new Set<number>();

  const keptAt = (location: string) => kept.get(location) as Kept;
  function change(location: string, run: (index: MemoryIndex) => void) {
    const { index, changes } = keptAt(location);
    run(index);
    changes.push(run);
  }
  function summaryOf({ settings, files }: MemoryIndex): IndexSummary {
    return { settings, fileCount: files.size };
  }

  return {
    /** A part of its file; the first one begins anew. */
    async take(location: string, part: Uint8Array, rank: number) {
      const parts = (rank > 0 && arriving.get(location)) || [];
      parts.push(part);
      arriving.set(location, parts);
    },
    /** From the parts taken, unless it is new. Changes that are not saved yet are done to it as well. */
    async read(location: string, isNew: boolean) {
      const parts = arriving.get(location) ?? [];
      arriving.delete(location);
      const index = isNew
        ? { settings: EMPTY_INDEX, files: new Map() }
        : await readIndex(gunzip(parts), baseOf(location));
      const { changes = [] } = kept.get(location) ?? {};
      for (const run of changes) run(index);
      kept.set(location, { index, changes });
      return summaryOf(index);
    },

    async summary(location: string) {
      return summaryOf(keptAt(location).index);
    },

    async has(location: string, path: string) {
      return keptAt(location).index.files.has(pathKey(path));
    },

    /** The file servers that its folders and files lie on. */
    async servers(location: string) {
      const { settings, files } = keptAt(location).index;
      const paths = [...settings.folders, ...Array.from(files.values(), file => file.location)];
      return [...new Set(paths.flatMap(path => serverOf(path) ?? []))];
    },

    /** Gives its file, and how many changes this has: `saved` wants to know. */
    async write(location: string) {
      const { index, changes } = keptAt(location);
      const count = changes.length;
      const parts: Uint8Array[] = [];
      for await (const part of gzip(writeIndex(index, baseOf(location)))) parts.push(part);
      return handOver({ bytes: joinBytes(parts), count });
    },
    async saved(location: string, count: number) {
      const { index, changes } = keptAt(location);
      changes.splice(0, count);
      return summaryOf(index);
    },
    async forget(location: string) {
      kept.delete(location);
    },

    /** What the user has changed from one state to another. */
    async set(location: string, before: IndexSettings, after: IndexSettings) {
      change(location, index => {
        index.settings = mergeSettings(index.settings, before, after);
      });
      return summaryOf(keptAt(location).index);
    },

    /** Takes out what is gone, and gives what has to be read. */
    async compare(location: string, listing: Listing, mode: UpdateMode) {
      const { stale, gone } = indexChanges(keptAt(location).index, listing);
      if (gone.length)
        change(location, ({ files }) => {
          for (const key of gone) files.delete(key);
        });
      return mode === 'purge' ? [] : mode === 'rebuild' ? [...listing.files] : stale;
    },
    async put(
      location: string,
      { location: path, size, mtime }: ListedFile,
      content: IndexedContent,
      indexed: readonly ContentKind[],
    ) {
      const listed = { location: path, name: fileName(path), size, mtime };
      const file = fileToKeep({ ...listed, ...content, indexed }, baseOf(location));
      change(location, ({ files }) => void files.set(pathKey(path), file));
    },

    /** What it was is kept as long as the file has not changed. */
    async putUnread(location: string, file: ListedFile) {
      const known = keptAt(location).index.files.get(pathKey(file.location));
      if (known?.size !== file.size || known.mtime !== file.mtime) await this.put(location, file, { pages: [] }, []);
    },

    /** By their paths: they were put in as they were read. */
    async sort(location: string) {
      change(location, index => {
        index.files = new Map([...index.files].sort(([a], [b]) => (a < b ? -1 : 1)));
      });
    },

    /** The hits come before the answer, by `onHits`. */
    async search(
      id: number,
      locations: readonly string[],
      query: IndexQuery,
    ): Promise<Omit<FolderSearchResult, 'hits'>> {
      const indexes = locations.flatMap(location => kept.get(location)?.index ?? []);
      const search = searchIndexes(indexes, query, matchesCriteria);
      let [ready, count, pausedAt]: [FileHit[], number, number] = [[], 0, performance.now()];
      const send = () => {
        for (let at = 0; at < ready.length; at += HITS_AT_ONCE)
          void ask('onHits', id, ready.slice(at, at + HITS_AT_ONCE));
        ready = [];
      };
      for (let next = search.next(); ; next = search.next()) {
        if (next.done) {
          send();
          return { ...next.value, stopped: false };
        }
        for (const hit of next.value) ready.push(hit);
        count += next.value.length;
        if (count > MOST_HITS) {
          send();
          const message = t('trop de résultats : précisez ce que vous cherchez');
          return { errors: [{ name: t('Recherche'), message }], stopped: true };
        }
        if (performance.now() - pausedAt < LONGEST_WORK_MS) continue;
        send();
        await nextTask();
        if (stopped.delete(id)) return { errors: [], stopped: true };
        pausedAt = performance.now();
      }
    },
    async stop(id: number) {
      stopped.add(id);
    },
  };
}
