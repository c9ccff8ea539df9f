import type { FileHit, FolderSearchResult } from '../../../core/search/fileHits';
import { WORKSTATION_INDEX } from '../../../core/search/textIndex/indexPaths';
import type { IndexQuery } from '../../../core/search/textIndex/indexQuery';
import { fileName } from '../../../shared/fileName';
import { t } from '../../i18n';
import type { HeldIndexes } from './heldIndexes';

/** Each search has a number of its own, by which the worker tells its hits. */
let lastSearch = 0;

/** Searches these indexes. Once `signal` is aborted, what has been found is the answer. */
export const searchIndexes = (
  { during, read }: HeldIndexes,
  locations: readonly string[],
  query: IndexQuery,
  signal?: AbortSignal,
): Promise<FolderSearchResult> =>
  during(async ({ call, searches }) => {
    const errors: FolderSearchResult['errors'] = [];
    for (const location of locations)
      await read(location).catch(({ message }) => errors.push({ name: nameOf(location), message, isUnread: true }));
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
  });

const nameOf = (location: string) => (location === WORKSTATION_INDEX ? t('Index du poste') : fileName(location));
