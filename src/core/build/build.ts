// What goes into a build, what its stages share, and what comes out.
import type { DrawnPicture } from '../accessibility/tagging/figures';
import type { TagEdit, TagEditResult } from '../accessibility/tags/tagTree';
import type { SanitizeOptions, SanitizeReport } from '../cleaning/sanitizing';
import type { CommentStreams } from '../comments/file/commentStreams';
import type { LayerWriter } from '../decorations/layerWriter';
import type { OverlayWriter } from '../decorations/overlayWriter';
import type { BinaryId } from '../document/binaries';
import type { DocumentExtras, DocumentInfo } from '../document/extras';
import type { Losses } from '../document/losses';
import type { PageRef } from '../document/pageRef';
import type { FlattenChoice } from '../flattening/flattenChoice';
import type { TakenWidget } from '../forms/file/takenWidgets';
import type { Rect } from '../geometry/geometry';
import type { GrayReport } from '../grayscale/grayscaleDocument';
import type { TakenAnnotations } from '../links/linkAnnotations';
import type { Places } from '../links/writeTargets';
import type { PDFDocument, PDFObject, PDFPage, PDFRef } from '../pdf/pdflib';
import type { SourceCopy } from '../pdf/sourceCopy';
import type { ImageCodec } from '../pictures/imageCodec';
import type { Pictures } from '../redaction/pictures';
import type { FindWords } from '../redaction/silenceTitles';
import type { SilencedWords } from '../redaction/silenceWords';
import type { Reduction, ReductionReport } from '../reduction/reduction';
import type { ArchiveCopy, PdfAExportReport } from '../standards/copies/archiveCopy';
import type { PrintCopy, StandardExportReport } from '../standards/copies/printCopy';
import type { FontsFor } from '../systemFonts/fontsFor';
import type { Thumbnail } from '../thumbnails/thumbnail';
import type { DecorationPlan } from './planDecorations';

/** The opened files by their ids, in the order in which they were opened. */
export type Sources = ReadonlyMap<string, Uint8Array>;

export interface BuildOptions {
  /** When absent, the document says of itself what its main file says, and has no other setting. */
  extras?: DocumentExtras;
  /** For a document that has none. */
  title?: string;
  /** In place of the one that the document has. */
  newTitle?: string;
  /** When absent, the present time: what a copy says of when it was made. */
  date?: Date;
  /** By source id. */
  passwords?: ReadonlyMap<string, string>;
  /** By source id, for what the user is told. */
  names?: ReadonlyMap<string, string>;
  /** By source id, where the fields of a file come under a group. Without it, the build chooses the groups. */
  formGroups?: ReadonlyMap<string, string>;
  /** The pages go into another document, where their headers and watermarks are content like any other. */
  isJoined?: boolean;
  /** The document that the pages are taken from: their headers go on saying its title, and the numbers that it gives them. */
  takenFrom?: { title: string; numbers: ReadonlyMap<string, number> };
  /** The pictures and files that the records and the list of attachments name. */
  binaries?: ReadonlyMap<BinaryId, Uint8Array>;
  /** The pages leave the document: of its attachments they take only those that something on them opens. */
  isExtract?: boolean;
  /** A new file that takes no other's place: the signed ones stay as they are, and it shows who has signed. */
  isBeside?: boolean;
  /** Only what the pages show is wanted: a file also counts if it would lose something else that can't be read here. */
  isPrint?: boolean;
  /** By source id, then by layer key: whether it is shown. */
  layerStates?: ReadonlyMap<string, ReadonlyMap<string, boolean>>;

  /** Without them, a page can be redacted only if nothing on it has to be drawn for that. */
  pictures?: Pictures;

  /** For a copy that keeps to PDF/A. */
  pdfa?: ArchiveCopy;
  /** For a copy that keeps to a standard of printers, engineers or the patent office. */
  standard?: PrintCopy;
  /** For a copy in which all this is part of the pages. */
  flatten?: FlattenChoice;
  /** A change of the tags that the document would have otherwise. From then on they are its own. */
  tagEdit?: TagEdit;
  /** For a copy that is to leave without what nobody sees. */
  sanitize?: SanitizeOptions;
  /** What is redacted goes wherever the document says it, and not only under the zones. */
  silences?: FindWords;
  /** For a copy that is to be light. */
  reduce?: Reduction;
  /** For a copy without colours. */
  isGray?: boolean;
  /** The tags of the files go, whoever has made them. */
  dropsTags?: boolean;
  /** A copy that was to declare PDF/UA and doesn't names what keeps it from that. */
  namesFaults?: boolean;
  /** An ICC profile that tells what the colours are. A copy that keeps to a standard chooses its own. */
  colorProfile?: Uint8Array;
  /** The first page stands first in the file, for who reads it while it is still on its way. */
  isForWeb?: boolean;
  /** For copies whose pictures change. */
  codec?: ImageCodec;
  /** The small pictures of pages that some readers show. Those of a document with a password stay as they are. */
  thumbnails?: 'embed' | 'remove';
  /** For them: nothing for a page that can't be drawn. The finished file is used up. */
  drawThumbnails?(
    pdf: Uint8Array,
    onProgress: (done: number, total: number) => void,
  ): Promise<(Thumbnail | undefined)[]>;

  /** For the journal, in French. What it throws is ignored. */
  onStep?(text: string): void;
  /** Called before each page is made, before each picture is reduced or drawn, and before the file is made one for the Web. */
  onProgress?(done: number, total: number, what?: ProgressKind): void;
}

export type ProgressKind = 'images' | 'standard' | 'thumbnails' | 'web';

/** Tells `onStep`, if there is one. */
export function tellStep(onStep: BuildOptions['onStep'], text: string) {
  try {
    onStep?.(text);
  } catch {
    // The journal is no reason to lose a save.
  }
}

export interface BuildResult {
  bytes: Uint8Array;
  /** No signature is valid in a rewritten file: so many were emptied or removed. */
  signaturesRemoved: number;
  /** The full names of those that could not be filled. */
  failedFields: string[];
  /** The full names of those that a flattened copy still has, since its pages could not show their answers. */
  keptFields: string[];
  /** Text and object edits that no longer applied. */
  failedTextEdits: number;
  /** Edits whose text has grown over other text of their page: neither is read easily. */
  textsOver: { pageId: string; id: string }[];
  /** Pictures and files of comments that are damaged or missing: the comments were written without them. */
  lostBinaries: number;
  /** Redacted pages whose content could only be replaced by its picture: their text can't be searched any more. */
  pagesAsPictures: number;
  /** Pages whose picture still has what was corrected on it, or shows it on another page. */
  correctedScansKept: number;
  /** Pages of a tagged document that can't be read aloud, since their content can't be decoded. */
  untaggedPages: number;
  /** The copy was to declare PDF/UA, and breaks a rule of it. */
  isUndeclared?: boolean;
  /** In French: the lines of the report on accessibility that say why. */
  accessibilityFaults?: string[];
  /** Of an extract: how many attachments stay with the document alone. */
  attachmentsLeft?: number;
  /** The names of layers that are in it, though nobody sees them when it opens. */
  hiddenLayers?: string[];
  /** The document's file was an archive (PDF/A): rewritten, it may no longer say so. */
  wasArchive?: boolean;
  /** The text of an electronic invoice has changed, and its attached data have not. */
  hasOldInvoiceData?: boolean;
  /** The numbers of pages of whose header or footer a part is missing, since a redaction covers its place. */
  cutHeaders?: readonly number[];
  /** Letters of texts that no font has: the pages show question marks in their place. */
  missingLetters: Set<string>;
  /** What redactions have taken out. It may be looked for elsewhere, and written down nowhere. */
  removedTexts: string[];
  /** What came of the change of its tags, and a packed list of those that it has now. */
  tagEdit?: TagEditResult & { tree: Uint8Array[] };
  silenced?: SilencedWords;
  sanitized?: SanitizeReport;
  reduced?: ReductionReport;
  grayed?: GrayReport;
  pdfa?: PdfAExportReport;
  standard?: StandardExportReport;
  /** Why its first page could not be put first, for the user. */
  notForWeb?: string;
  /** How many pages have one now, where something was to be done about them. */
  thumbnails?: number;
}

export interface BuildSource {
  id: string;
  copy: SourceCopy;
}

export interface PlacedPage {
  /** With the redaction zones that take content of the page. */
  record: PageRef;
  /** Those that take comments alone. */
  commentZones: readonly Rect[];
  /** From 1. */
  number: number;
  /** In the output. */
  page: PDFPage;
  sourcePage: PDFPage;
  /** The entries of /Annots as they were copied: records name annotations by their ranks there. */
  annots: readonly PDFObject[];
  /** By the ids of their fields: those that the user has changed or deleted. */
  takenWidgets: ReadonlyMap<string, TakenWidget>;
  /** By the same ids, once they are written: the new and the changed ones. */
  fieldWidgets: ReadonlyMap<string, PDFRef>;
  /** The file's links that are still on the page, as they were or changed. */
  takenLinks?: TakenAnnotations;
  /** What the editor has once added to it stays in the file. */
  keepsLayer?: boolean;
  /** What the page shows of headers and watermarks stays, as content like any other. */
  isDone?: boolean;
  /** The pictures that the file shows on the page, where the user has described some. */
  pictures?: readonly DrawnPicture[];
}

export interface Build {
  out: PDFDocument;
  options: BuildOptions;
  extras: DocumentExtras;
  /** One time for all that is dated. */
  date: Date;
  step(text: string): void;

  pages: readonly PlacedPage[];
  /** The files that have pages, in the order of their first page. */
  sources: readonly BuildSource[];
  /** Of these, the one that was opened first: the document is that file, with pages of the others. */
  main: BuildSource;
  /** What the main file says of itself, and what the output is to say. */
  infoBefore: DocumentInfo;
  info: DocumentInfo;

  fontsFor: FontsFor;
  commentStreams: CommentStreams;
  layer: LayerWriter;
  overlays: OverlayWriter;
  decorations: DecorationPlan;
  /** Named destinations, which are known once they are written. */
  places: Places;
  /** The layers that the user has made final. */
  finalLayers: readonly PDFRef[];
  /** New contents of pages that are still being packed, while others are made. */
  packing: Promise<void>[];
  /** What has gone, for all that repeats it. */
  losses: Losses;
  result: Omit<BuildResult, 'bytes'>;
}

export type PageStage = (placed: PlacedPage, build: Build) => void | Promise<void>;
export type DocumentStage = (build: Build) => void | Promise<void>;

/** The main file's first. */
export const copiesOf = ({ main, sources }: Build) => [...new Set([main, ...sources])].map(source => source.copy);
