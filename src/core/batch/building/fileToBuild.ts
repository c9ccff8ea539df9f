import type { BuildOptions, BuildResult } from '../../build/build';
import type { Identity } from '../../comments/stamps';
import type { BinaryId } from '../../document/binaries';
import type { DocumentExtras } from '../../document/extras';
import type { Pages } from '../../document/pageList';
import type { PDFDocument } from '../../pdf/pdflib';
import type { DocumentSecurity } from '../../protection/security';
import type { RedactionStyle } from '../../redaction/zones';
import type { CustomImages } from '../../reduction/levels';
import type { FileOptions } from '../options';
import type { BuildPass } from '../passes';
import type { BatchRange } from '../range';

/** The id of the file itself. */
export const SOURCE = 's1';

/** What the user has set elsewhere, and only a page can read. */
export interface OwnSettings {
  redactionStyle: RedactionStyle;
  /** Who stamps. */
  author: string;
  identity: Identity;
  /** Of the level « Personnalisé ». */
  images: CustomImages;
  /** Whether tagging looks for tables and lists. Undefined: only where the document is to be accessible. */
  tagLayout: boolean | undefined;
}

/** What one build of a file is to do. */
export interface FileOrder {
  name: string;
  options: FileOptions;
  own: OwnSettings;
  pass: BuildPass;
  /**
   * The last build also gives the file its standard, its protection and the like. Before it, files are written open.
   */
  isLast: boolean;
  /** Only these pages are wanted, for a PDF or for another format. */
  range?: BatchRange & { toPdf: boolean };
  /** The pages make room for the header. */
  shrinks?: boolean;
  /** The file has got headers or watermarks before in this batch. They stay beside those that are coming. */
  isDecorated?: boolean;
  /** The protection with which the file came, once a build has written it without. */
  security?: DocumentSecurity | null;
  /** What the redactions of earlier builds have taken out, for the last one to look for. */
  removedTexts?: readonly string[];
}

/** A file that is being worked on, until it is built. */
export interface FileToBuild {
  /** Opened, by the ids that its pages name. */
  docs: Map<string, PDFDocument>;
  files: Map<string, Uint8Array>;
  pages: Pages;
  extras: DocumentExtras;
  /** The tags that the file came with. */
  structure: 'none' | 'editor' | 'other';
  security: DocumentSecurity | null;
  binaries: Map<BinaryId, Uint8Array>;
  build: BuildOptions;
  notes: string[];
  /** Notes that tell what could not be done. */
  missing: string[];
  numberPages?: NumberPages | undefined;
}

/** Takes the next numbers of a sequence for so many pages, and answers how many pages have theirs before. */
export type NumberPages = (pages: number) => Promise<number>;

/** One thing that is done to a file. */
export interface FilePart {
  /** Asks the build for it. */
  prepare(work: FileToBuild, order: FileOrder): void | Promise<void>;
  /** What came of it, for the user. */
  tell?(built: BuildResult, order: FileOrder): string | string[] | false | undefined;
  /** What could not be done of it, or has to be checked by the user. */
  tellMissing?(built: BuildResult, order: FileOrder): string | string[] | false | 0 | undefined;
}

export interface BuiltFile {
  bytes: Uint8Array;
  pageCount: number;
  notes: string[];
  /** Those of the notes that tell what could not be done, or has to be checked by the user. */
  missing: string[];
  security: DocumentSecurity | null;
  /** What redactions have taken out until now. It is written down nowhere. */
  removedTexts: readonly string[];
}
