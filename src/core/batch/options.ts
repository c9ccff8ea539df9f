// What is done to every file of a batch, and how the results are named.

import type { SanitizeOptions } from '../cleaning/sanitizing';
import type { CreationProfile } from '../creationProfiles/profile';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import type { Overlay } from '../decorations/overlays';
import type { WatermarkSettings } from '../decorations/watermark';
import type { BatchOutput } from '../document/outputs';
import type { PdfALevel, PrintStandard } from '../metadata/standard';
import type { OcrLanguage } from '../ocr/ocrChoice';
import type { DocumentSecurity } from '../protection/security';
import type { OptimizeLevel } from '../reduction/levels';
import type { PropertyCriterion } from '../search/fileHits';
import type { RedactPatternId } from '../search/redactPatterns';
import type { SignatureRequest } from '../signing/request';
import type { ColorProfileChoice } from '../standards/colors/colorProfileChoice';
import type { BatchCommand } from './batchCommands';
import type { BatchInsert } from './insertPages';
import type { BatchStamp } from './stamp';

/** What becomes of scanned pages before anything else. */
export interface ScanPreparation {
  straighten: boolean;
  orient: boolean;
  clean: boolean;
  removeBlank: boolean;
}

export const scanPrepActive = (prep: ScanPreparation | null | undefined): prep is ScanPreparation =>
  !!prep && (prep.straighten || prep.orient || prep.clean || prep.removeBlank);

export interface BatchRedaction {
  terms: readonly string[];
  patterns: readonly RedactPatternId[];
  masks: readonly string[];
  /** On the covers; the user's own look says it when this is empty. */
  text: string;
  /** Other files are not redacted. */
  criteria?: readonly PropertyCriterion[];
  /** A file with pages on which nothing could be searched fails. Else a note says so. */
  failsUnread?: boolean;
  /** A file with attached files fails too: nobody redacts them. */
  failsAttached?: boolean;
}

/** Null, false and absent mean the same everywhere. What the output doesn't allow is left out: `activeCommands`. */
export interface FileOptions {
  output: BatchOutput;
  /** Null for the usual one. */
  order?: readonly BatchCommand[] | null;

  ocr?: OcrLanguage | null;
  /** With `ocr`, for conversions: all pages are read as pictures, whatever text they have. */
  ocrAll?: boolean;
  scanPrep?: ScanPreparation | null;

  redact?: BatchRedaction | null;
  /** Redaction marks of other programs. */
  applyMarks?: boolean;
  insertPages?: BatchInsert | null;
  headerFooter?: HeaderFooterSettings | null;
  /** The pages make room for it. */
  shrink?: boolean;
  watermark?: WatermarkSettings | null;
  overlay?: Overlay | null;
  stamp?: BatchStamp | null;
  grayscale?: boolean;
  removeTags?: boolean;
  sanitize?: SanitizeOptions | null;
  optimize?: OptimizeLevel | null;
  embedFonts?: boolean;

  pdfa?: PdfALevel | null;
  /** Not with `pdfa`. */
  standard?: PrintStandard | null;
  pdfua?: boolean;
  /** With neither of the first two. */
  colorProfile?: ColorProfileChoice | null;
  web?: boolean;
  /** Comes after the operations. */
  profile?: CreationProfile | null;
  /** Of a profile, what the document says of itself and how it opens: `withProfile`. */
  properties?: CreationProfile | null;
  /** The file becomes a part of another document, which alone has a standard. */
  isPart?: boolean;
  /** Without it a PDF stays as protected as it came. Not with `signature`. */
  security?: DocumentSecurity | null;
  signature?: Omit<SignatureRequest, 'pdf'> | null;
}

export interface BatchOptions extends FileOptions {
  /** All results in one document: a PDF, or one of the output's format. */
  combine?: boolean;
  /** The PDFs within a portfolio are worked on, and it keeps them. */
  portfolios?: boolean;
  /** With `headerFooter`: results are named after their first and last number. */
  batesNames?: boolean;
  prefix?: string;
  suffix?: string;
  /** What was there before is replaced, but neither a file of the batch nor one that it wrote itself. */
  overwrite?: boolean;
}

/** Options that change nothing. */
export const PLAIN_BATCH: Readonly<BatchOptions> = { output: 'pdf' };
