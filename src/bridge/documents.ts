import type { FileVersion } from '../core/saving/fileVersion';
import { compact } from '../shared/compact';
import { type Argument, event, given, listOf, message, number, optional, path, request, text } from './member';
import type { RecoveryRecord } from './recovery';

/** A file handed to a page. */
export interface PlatformFile {
  name: string;
  bytes: Uint8Array;
  /** Absolute path; absent for data that has no file. */
  location?: string;
  /** What the file on the disk was when these bytes, or those that a copy comes from, were read. */
  version?: FileVersion;
  /** The recovery copy that it comes from. */
  recovery?: RecoveryRecord;
  /** The document was made of other files and lies on no disk: it counts as changed until it is saved. */
  unsaved?: boolean;
  /** What opens it, where nobody is to be asked: it was made of the user's own document. */
  password?: string | undefined;
  /** Absolute path of the first of these: what is made of it is saved beside it. */
  madeOf?: string | undefined;
  /** The title of the document out of which it was opened: that one keeps its own copy. */
  attachedTo?: string | undefined;
  /** What was redacted in the document of which it was made. No log and no file may hold that. */
  removedTexts?: readonly string[];
  /** The user has just scanned it, and has said what he wants of it. */
  scanned?: boolean;
  /** A sentence on what is missing in it, to be said where it opens. */
  notice?: string;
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
  /** The document had unsaved changes. */
  dirty: boolean;
}

/** What was asked of a file besides opening it. */
export type ViewRequest = Pick<PlatformFile, 'startPage' | 'print'>;

export interface FileToClaim extends ViewRequest {
  path: string;
}

export interface DocumentElsewhere {
  title: string;
  location?: string;
  dirty: boolean;
}

const fileToClaim: Argument<FileToClaim> = value => {
  const { path: file, startPage, print }: Partial<FileToClaim> = Object(value);
  return compact({ path: path(file), startPage: optional(number)(startPage), print: print === true || undefined });
};

export const documentMembers = {
  /** The documents waiting for this tab, once; empty afterwards. */
  initialDocuments: request().answers<DocumentToOpen[]>(),
  /** Once, in a page that is loaded again. */
  interruptedDocument: request().answers<InterruptedDocument | null>(),
  /** The user has seen what there is to recover, if anything: now he may be asked for a report. */
  copiesOffered: message(),
  /** Absolute paths of files, which the page reads itself. */
  onOpenPaths: event(given<string[]>()),
  /** The command asked for at launch, once; null afterwards. */
  takeStartupCommand: request().answers<string | null>(),
  /** A command id. */
  onRunCommand: event(given<string>()),
  /**
   * Files that the page is about to open → for each, whether it may. One that is open already is shown instead, and one
   * that is being opened comes by itself.
   */
  claimFiles: request(listOf(fileToClaim)).answers<boolean[]>(),
  /** paths of files that it has claimed, once each is open, in other hands or given up */
  releaseFiles: message(listOf(path)),
  /** The file of this page's document was to be opened again. */
  onAskedAgain: event(given<ViewRequest>()),
  /** unsaved changes, title, has a document, the path of its file or of the one that is being opened */
  setDirty: message(given<boolean>(), given<string>(), given<boolean>(), given<string | undefined>()),
  /** The documents of the other tabs and windows. */
  openDocuments: request().answers<DocumentElsewhere[]>(),
  startupReady: message(),
  interfaceReady: message(),
  /** reason */
  interfaceFailed: message(text()),
  retryInterface: message(),
};
