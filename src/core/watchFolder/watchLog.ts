import { isRecord } from '../../shared/json';

export interface WatchLogEntry {
  /** Of the end, as ISO text. */
  date: string;
  name: string;
  state: 'done' | 'failed';
  /** What was written and what is to be known of it, or why it failed. */
  detail: string;
  /** Why nobody should send what was written before a look at it; empty when it is as it was asked. Once it wasn't noted. */
  toCheck?: string;
}

type Log = readonly WatchLogEntry[];

export const LOG_SIZE = 500;

/** The last one comes first. With `clearSuccess` only failures and results to check stay, older ones too. */
export function addLogEntry(log: Log, entry: WatchLogEntry, clearSuccess = false): Log {
  const entries = [entry, ...log].slice(0, LOG_SIZE);
  return clearSuccess ? entries.filter(({ state, toCheck }) => state !== 'done' || toCheck) : entries;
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
  return entries.map(({ detail, toCheck, ...entry }) => ({
    ...entry,
    detail: textOf(detail),
    ...(typeof toCheck === 'string' && { toCheck }),
  }));
}
