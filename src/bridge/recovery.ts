import type { FileVersion } from '../core/saving/fileVersion';
import { given, request, text } from './member';

/** What a document that is opened from a copy needs to know of it. */
export interface RecoveryRecord {
  key: string;
  /** Zones that the copy has not applied, by the rank of their page from 0: `soundZones` reads them. */
  redactions?: Readonly<Record<string, readonly unknown[]>>;
  /** How the document covers them: `soundStyle` reads it. */
  redactionStyle?: object;
  /** The copy lacks what was redacted, which the document's own file still has. */
  isRedacted?: true;
  /** How many the document's own file has, and the copy has lost. */
  signatures?: number;
  /** What opens it, as `recoveryLock` gives it. */
  locked?: string;
}

/** The description beside each copy. */
export interface RecoveryMeta extends Omit<RecoveryRecord, 'key'> {
  name: string;
  /** Absent for a document that was never saved. */
  location?: string;
  /** What that file was when the document was last read or saved. */
  version?: FileVersion;
  /** ISO 8601. */
  savedAt: string;
  pageCount: number;
  /** The copy opens only with a password. */
  protected?: true;
}

export interface RecoveryEntry extends RecoveryMeta, RecoveryRecord {
  /** In bytes. */
  size: number;
  /** Whether it is of the tab that asks, which failed with it. Absent when that tab is gone. */
  isOwn?: boolean;
}

export const recoveryMembers = {
  /** key, description, PDF */
  recoveryWrite: request(text(), given<RecoveryMeta>(), given<Uint8Array>()).answers<void>(),
  /** A secret → its protected form; null where the system has none. */
  recoveryLock: request(text()).answers<string | null>(),
  /** The protected form → the secret. */
  recoveryUnlock: request(text()).answers<string>(),
  /** key of the page's own copy */
  recoveryClear: request(text()).answers<void>(),
  /** The copies that no page holds, the latest first. */
  recoveryList: request().answers<RecoveryEntry[]>(),
  /** key */
  recoveryRead: request(text()).answers<Uint8Array>(),
  /** key → whether this page now holds the copy */
  recoveryAdopt: request(text()).answers<boolean>(),
  /** key */
  recoveryDiscard: request(text()).answers<void>(),
};
