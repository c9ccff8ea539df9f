import { setTimeout } from 'node:timers/promises';
import { t } from '../i18n';

/**
 * Runs what is asked of a folder one after the other. A server that hangs holds a thread of the core for each request, so
 * no further one begins there. Whoever waits is told after a time, and whoever comes later at once.
 */
export function createFolderTurns(limitMs = 15_000) {
  const last = new Map<string, Promise<unknown>>();
  const hanging = new Set<string>();

  return async function inTurn<T>(folder: string, work: () => Promise<T>, extraMs = 0): Promise<T> {
    const silent = () => new Error(t('Le dossier commun « {folder} » ne répond pas.', { folder }));
    if (hanging.has(folder)) throw silent();
    const over = new AbortController();
    const turn = (last.get(folder) ?? Promise.resolve()).then(() => {
      over.signal.throwIfAborted();
      return work();
    });
    const settled = turn
      .catch(() => {})
      .finally(() => {
        hanging.delete(folder);
        if (last.get(folder) === settled) last.delete(folder);
      });
    last.set(folder, settled);

    const waited = new AbortController();
    const late = setTimeout(limitMs + extraMs, undefined, { signal: waited.signal }).then(() => {
      over.abort();
      hanging.add(folder);
      throw silent();
    });
    late.catch(() => {});
    try {
      return await Promise.race([turn, late]);
    } finally {
      waited.abort();
    }
  };
}
