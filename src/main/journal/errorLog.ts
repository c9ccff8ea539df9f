import { type JournalLevel, note } from './journal';

export interface ErrorLogEntry {
  level?: JournalLevel;
  source: string;
  message: string;
  detail?: string;
  report?: boolean;
}

export function logError({ level = 'ERREUR', source, message, detail }: ErrorLogEntry) {
  note(level, source, message, detail);
}
