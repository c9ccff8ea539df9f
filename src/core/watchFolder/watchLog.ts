import { isRecord } from '../../shared/json';
import { sameish } from './watchCandidate';

export interface WatchLogEntry {
  /** Of the end, as ISO text. */
  date: string;
  name: string;
  /** Where the file lay: two folders may have files of one name. Once it wasn't noted. */
  location?: string;
  state: 'done' | 'failed';
  /** What was written and what is to be known of it, or why it failed. */
  detail: string;
  /** Why nobody should send what was written before a look at it; empty when it is as it was asked. Once it wasn't noted. */
  toCheck?: string;
  /** The first and the last Bates number of its pages. */
  numbers?: { first: string; last: string };
  /** Of a file that was converted, and only stays where it lies: what the entry says once that has moved. */
  unmoved?: { task: string; location: string; detail: string; toCheck: string };
}

type Log = readonly WatchLogEntry[];

export const LOG_SIZE = 500;

/** The last one comes first. With `clearSuccess` only failures and results to check stay, older ones too. */
export function addLogEntry(log: Log, entry: WatchLogEntry, clearSuccess = false): Log {
  // However often somebody tries to move a file, it was converted once.
  const before = entry.unmoved && log.find(({ unmoved }) => unmoved?.task === entry.unmoved?.task);
  const latest = before?.unmoved ? { ...entry, unmoved: before.unmoved } : entry;
  const entries = [latest, ...log.filter(other => other !== before)].slice(0, LOG_SIZE);
  return clearSuccess ? entries.filter(({ state, toCheck }) => state !== 'done' || toCheck) : entries;
}

/** The log once files that were stuck could be moved at last. */
export function logMoved(log: Log, moved: readonly { from: string }[], clearSuccess = false): Log {
  const places = new Set(moved.map(({ from }) => sameish(from)));
  const isMoved = ({ unmoved }: WatchLogEntry) => !!unmoved && places.has(sameish(unmoved.location));
  if (!log.some(isMoved)) return log;
  return log.flatMap((entry): WatchLogEntry[] => {
    const { unmoved, ...rest } = entry;
    if (!unmoved || !isMoved(entry)) return [entry];
    const { detail, toCheck } = unmoved;
    return clearSuccess && !toCheck ? [] : [{ ...rest, state: 'done', detail, toCheck }];
  });
}

const isEntry = (entry: unknown): entry is WatchLogEntry =>
  isRecord(entry) &&
  typeof entry.date === 'string' &&
  typeof entry.name === 'string' &&
  (entry.state === 'done' || entry.state === 'failed');

/** Of the stored text. */
export function parseLog(stored: unknown): Log {
  const entries = Array.isArray(stored) ? stored.filter(isEntry).slice(0, LOG_SIZE) : [];
  const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
  return entries.map(({ date, name, state, location, detail, toCheck, numbers, unmoved }) => ({
    ...{ date, name, state },
    ...(typeof location === 'string' && { location }),
    detail: textOf(detail),
    ...(typeof toCheck === 'string' && { toCheck }),
    ...(isRecord(numbers) && { numbers: { first: textOf(numbers.first), last: textOf(numbers.last) } }),
    ...(isRecord(unmoved) && {
      unmoved: {
        task: textOf(unmoved.task),
        location: textOf(unmoved.location),
        detail: textOf(unmoved.detail),
        toCheck: textOf(unmoved.toCheck),
      },
    }),
  }));
}
