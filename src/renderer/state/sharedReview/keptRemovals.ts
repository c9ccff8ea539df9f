import { isRecord } from '../../../shared/json';
import { readStoredJson, writeStoredJson } from '../storage/storage';

const KEY = 'ostrel.relectures.retraits';
/** Of more, the ones kept last stay. */
const MOST = 100;

const stored = () => {
  const value = readStoredJson(KEY);
  return isRecord(value) ? value : {};
};
const nameOf = (id: string, author: string) => `${id} ${author}`;

/**
 * What the user has taken back in a document that he has saved before the others could learn of it: each word with what it
 * stood on.
 */
export function keptRemovals(id: string, author: string): [key: string, on: string][] {
  const kept = stored()[nameOf(id, author)];
  return isRecord(kept) ? Object.entries(kept).map(([key, on]) => [key, String(on)]) : [];
}

export function keepRemovals(id: string, author: string, removals: readonly (readonly [string, string])[]) {
  const { [nameOf(id, author)]: before, ...others } = stored();
  if (!before && !removals.length) return;
  const kept = removals.length ? [[nameOf(id, author), Object.fromEntries(removals)] as const] : [];
  writeStoredJson(KEY, Object.fromEntries([...Object.entries(others), ...kept].slice(-MOST)));
}
