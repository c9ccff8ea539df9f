import type { FileHit } from '../../../core/search/fileHits';
import { startWorker } from '../workers/startWorker';
import { whileNeeded } from '../workers/whileNeeded';

/** The worker that has the indexes in its memory. `gone` is called when it has ended. */
export function startIndexKeeper(gone: () => void) {
  /** What takes the hits of each search. */
  const searches = new Map<number, (hits: FileHit[]) => void>();
  const page = { onHits: async (search: number, hits: FileHit[]) => searches.get(search)?.(hits) };
  const { call, end } = startWorker('searchIndexes', { gone, page });
  return { call, searches, during: whileNeeded(end) };
}

export type StartedKeeper = ReturnType<typeof startIndexKeeper>;
