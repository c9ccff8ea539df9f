import { setTimeout } from 'node:timers/promises';
import { t } from '../i18n';

/**
 * Runs what is asked of a folder one after the other. A server that hangs holds a thread of the core for each request, so
 * no further one begins there. Whoever waits is told after a time.
 */
export function createFolderTurns(limitMs = 15_000) {
  const last = new Map<string, Promise<unknown>>();

  return async function inTurn<T>(folder: string, work: () => Promise<T>, extraMs = 0): Promise<T> {
    const over = new AbortController();
    const turn = (last.get(folder) ?? Promise.resolve()).then(() => {
      over.signal.throwIfAborted();
      return work();
    });
    const settled = turn.catch(() => {}).finally(() => last.get(folder) === settled && last.delete(folder));
    last.set(folder, settled);

    const waited = new AbortController();
    const late = setTimeout(limitMs + extraMs, undefined, { signal: waited.signal }).then(() => {
      over.abort();
      throw new Error(t('Le dossier commun « {folder} » ne répond pas.', { folder }));
    });
    late.catch(() => {});
    try {
      return await Promise.race([turn, late]);
    } finally {
      waited.abort();
    }
  };
}
