import type { FileOptions } from '../../../core/batch/options';
import type { Conversion } from '../../../core/batch/outputs';
import type { Platform } from '../../platform/platform';
import type { FileInWork, FileWatch } from './fileInWork';

export interface FinalPdf {
  bytes: Uint8Array;
  pageCount: number;
  notes: string[];
}

/** What a file shows, as content: the PDF from which other formats are made. Its scans are prepared and read as chosen. */
export async function finalPdf(
  _file: FileInWork,
  _options: Pick<FileOptions, 'ocr' | 'ocrAll' | 'scanPrep'>,
  _watch: FileWatch,
): Promise<FinalPdf> {
  throw new Error('not there yet');
}

/** Such a PDF in another format, with the settings that the user has last chosen for it. The bytes are used up. */
export async function convertToFiles(
  _platform: Platform,
  _pdf: Uint8Array,
  _output: Conversion,
  _options: { title: string; ocrAll: boolean },
  _watch: FileWatch,
): Promise<{ files: Uint8Array[]; notes: string[] }> {
  throw new Error('not there yet');
}

/** The pages of a finished PDF anew: as their pictures, or scans in compact layers. */
export async function remakePages(
  _pdf: Uint8Array,
  _output: 'pdfimage' | 'mrc',
  _watch: FileWatch,
): Promise<{ bytes: Uint8Array; note: string }> {
  throw new Error('not there yet');
}
