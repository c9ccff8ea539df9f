import type { FileOptions } from '../../../core/batch/options';
import type { BatchRange } from '../../../core/batch/range';
import type { Platform } from '../../platform/platform';
import type { FileInWork, FileWatch } from './fileInWork';

export interface BatchResult {
  /** One, or one for each page. */
  files: Uint8Array[];
  pageCount: number;
  /** So many pages took a number. */
  numbered: number;
  /** What was done, and what wasn't, for the user. */
  notes: string[];
}

export interface ProcessWatch extends FileWatch {
  /** How many pages have got their numbers before this file. Asked only when its pages get some, and may wait for others. */
  pagesBefore?(): Promise<number>;
}

/** Does to one PDF all that is chosen. It fails with the signal's reason after a stop. */
export async function processPdf(
  _platform: Platform,
  _file: FileInWork,
  _options: FileOptions,
  _watch: ProcessWatch,
): Promise<BatchResult> {
  throw new Error('not there yet');
}

/** The file with these pages alone, by the numbers that it has now; itself when that is all of them. */
export async function selectedPages(
  _file: FileInWork,
  _range: BatchRange,
  _toPdf: boolean,
  _watch: FileWatch,
): Promise<FileInWork> {
  throw new Error('not there yet');
}
