import { join } from 'node:path';
import { profileFolder } from '../profile';
import { createJournal, type Journal } from './journalFiles';
import type { JournalLevel } from './journalLine';
import { maskPrivate, privateHomes } from './masking';

let journal: Journal | undefined;
let mask: ((text: string) => string) | undefined;

export const journalFolder = () => join(profileFolder(), 'journal');

/** The error log of versions before the journal, the oldest first. It is only ever read. */
export const formerLogs = () =>
  ['journal-erreurs.1.log', 'journal-erreurs.log'].map(name => join(profileFolder(), name));

/** The program's journal, made at its first use: the profile is chosen by then. */
export function journalOf(): Journal {
  if (!journal) {
    journal = createJournal(journalFolder(), { mask: masked });
    process.once('exit', flushJournal);
  }
  return journal;
}

/** Writes what happened, in French, for the people who help the user. Never fails, and never keeps a secret. */
export function note(level: JournalLevel, category: string, message: string, detail?: string) {
  try {
    journalOf().write(level, category, message, detail);
  } catch {
    // Without a profile folder there is no journal, and the program still works.
  }
}

export const flushJournal = () => journal?.flush();

/** The text without secrets and without the paths that tell the user's name. */
export function masked(text: string): string {
  mask ??= maskPrivate(privateHomes());
  return mask(text);
}
