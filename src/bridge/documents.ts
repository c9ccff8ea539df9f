import { event, given, message, request, text } from './member';
import type { RecoveryRecord } from './recovery';

/** A file handed to a page. */
export interface PlatformFile {
  name: string;
  bytes: Uint8Array;
  /** Absolute path; absent for data that has no file. */
  location?: string;
  /** The recovery copy that it comes from. */
  recovery?: RecoveryRecord;
  /** From 1. */
  startPage?: number;
  /** Print the document once it is open. */
  print?: boolean;
  /** The tab had it open when its page failed. */
  interrupted?: InterruptedDocument;
}
/** A document to open: several files are merged into one. */
export type DocumentToOpen = PlatformFile[];

/** What a tab had open when its page failed. */
export interface InterruptedDocument {
  location: string;
  /** There were unsaved changes. */
  dirty: boolean;
}

export interface DocumentElsewhere {
  title: string;
  location?: string;
  dirty: boolean;
}

export const documentMembers = {
  /** The documents waiting for this tab, once; empty afterwards. */
  initialDocuments: request().answers<DocumentToOpen[]>(),
  /** Once, in a page that is loaded again. */
  interruptedDocument: request().answers<InterruptedDocument | null>(),
  /** The user has seen what there is to recover, if anything: now he may be asked for a report. */
  copiesOffered: message(),
  /** Absolute paths of PDF files, which the page reads itself. */
  onOpenPaths: event(given<string[]>()),
  /** The command asked for at launch, once; null afterwards. */
  takeStartupCommand: request().answers<string | null>(),
  /** A command id. */
  onRunCommand: event(given<string>()),
  /** unsaved changes, title, has a document, its file's path */
  setDirty: message(given<boolean>(), given<string>(), given<boolean>(), given<string | undefined>()),
  /** The documents of the other tabs and windows. */
  openDocuments: request().answers<DocumentElsewhere[]>(),
  startupReady: message(),
  interfaceReady: message(),
  /** reason */
  interfaceFailed: message(text()),
  retryInterface: message(),
};
