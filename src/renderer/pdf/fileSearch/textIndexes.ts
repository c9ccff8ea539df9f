import type { IndexQuery } from '../../../core/search/textIndex/indexQuery';
import type { IndexSettings } from '../../../core/search/textIndex/indexSettings';
import type { ListedFile } from '../../../core/search/textIndex/memoryIndex';
import type { Platform } from '../../platform/platform';
import { createHeldIndexes } from './heldIndexes';
import type { UpdateMode } from './indexKeeper';
import { searchIndexes } from './searchIndexes';
import { type IndexProgress, updateIndex } from './updateIndex';

type IndexPlatform = Pick<Platform, 'textIndex' | 'batch' | 'hasChanged' | 'fileVersion'>;

export type TextIndexes = ReturnType<typeof createTextIndexes>;

/** The text indexes that this page uses, by the locations of their files. */
export function createTextIndexes(platform: IndexPlatform) {
  const held = createHeldIndexes(platform);
  const { during, read, save, create, forget } = held;
  return {
    read,
    create,
    forget,

    /** The file servers to which an update or a hit may lead. */
    servers: (location: string) =>
      during(async ({ call }) => {
        await read(location);
        return call('servers', location);
      }),

    /** Does what leads from one state of the settings to the other, whatever others have changed since. */
    change: (location: string, before: IndexSettings, after: IndexSettings) =>
      during(async ({ call }) => {
        await call('set', location, before, after);
        return save(location);
      }),

    /** Whether an index has a file. */
    has: (location: string, path: string) =>
      during(async ({ call }) => {
        await read(location);
        return call('has', location, path);
      }),

    update: (
      location: string,
      mode: UpdateMode,
      onProgress: (progress: IndexProgress) => void,
      signal: AbortSignal,
      changed?: ListedFile,
    ) => updateIndex(held, platform, { location, mode, onProgress, signal, changed }),

    search: (locations: readonly string[], query: IndexQuery, signal?: AbortSignal) =>
      searchIndexes(held, locations, query, signal),
  };
}
