import type { BatchRedaction, ScanPreparation } from '../../../core/batch/options';
import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import type { DocumentSource } from '../opening/source';
import type { FileInWork, FileWatch } from './fileInWork';

/** What only the rendering engine can do for a file. */
export interface PageWishes {
  scanPrep?: ScanPreparation | null | undefined;
  /** Pages without text get one. */
  language?: OcrLanguage | null | undefined;
  redact?: BatchRedaction | null | undefined;
}

/** The records of its pages, ready to be built. */
export interface ReadFile {
  sources: readonly DocumentSource[];
  pages: Pages;
  extras: DocumentExtras;
  /** For the user. */
  notes: string[];
  /** Closes the sources. */
  end(): void;
}

/** Prepares scanned pages, recognises their text and marks what is to be redacted, in this order. */
export async function readFilePages(_file: FileInWork, _wishes: PageWishes, _watch: FileWatch): Promise<ReadFile> {
  throw new Error('not there yet');
}
