import { isRecord } from '../../shared/json';

export interface WatchLogEntry {
  /** Of the end, as ISO text. */
  date: string;
  name: string;
  state: 'done' | 'failed';
  /** What was written and what is to be known of it, or why it failed. */
  detail: string;
}

type Log = readonly WatchLogEntry[];

export const LOG_SIZE = 500;

/** The last one comes first. With `clearSuccess` only failures stay, older ones too. */
export function addLogEntry(log: Log, entry: WatchLogEntry, clearSuccess = false): Log {
  const entries = [entry, ...log].slice(0, LOG_SIZE);
  return clearSuccess ? entries.filter(({ state }) => state !== 'done') : entries;
}

const isEntry = (entry: unknown): entry is WatchLogEntry =>
  isRecord(entry) &&
  typeof entry.date === 'string' &&
  typeof entry.name === 'string' &&
  (entry.state === 'done' || entry.state === 'failed');

/** Of the stored text. */
export function parseLog(stored: unknown): Log {
  const entries = Array.isArray(stored) ? stored.filter(isEntry).slice(0, LOG_SIZE) : [];
  return entries.map(entry => ({ ...entry, detail: typeof entry.detail === 'string' ? entry.detail : '' }));
}
