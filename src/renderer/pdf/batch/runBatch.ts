import type { BatchOptions } from '../../../core/batch/options';
import type { BatchRange } from '../../../core/batch/range';
import type { Platform } from '../../platform/platform';

export interface BatchFile {
  name: string;
  /** Its path, or that of the portfolio in which it is. */
  location: string;
  /** The name that it has there. */
  inside?: string;
  /** All pages without it. */
  range?: BatchRange;
}

export type BatchFileStatus =
  | { state: 'running'; detail: string }
  | {
      state: 'done';
      /** Of what was written, and how many others. */
      name: string;
      note: string;
      /** Empty for what lies in no folder: it was joined with others, or goes by mail. */
      location: string;
      pageCount?: number;
      /** With page numbers that go on from file to file: how many pages had theirs before, and how many got one here. */
      numbered?: { before: number; pages: number };
    }
  | { state: 'failed'; error: string }
  | { state: 'stopped' };

/** Where results go: a folder, the folder of each file, where the user says each time, or a mail. */
export type BatchTarget = { folder: string } | 'sameFolder' | 'askEach' | 'mail';

export interface ProducedFile {
  name: string;
  /** The browser keeps it on disk. */
  content: Blob;
}

export interface BatchWatch {
  /** By the file's place in the list. Several are running at a time. */
  onStatus(index: number, status: BatchFileStatus): void;
  signal: AbortSignal;
  /** Null passes the file. Without it, protected files are passed. */
  askPassword?(name: string, isWrong: boolean): Promise<string | null>;
}

/** Works on all files, and never changes one of them. Answers what goes by mail; after a stop, what was done until then stays. */
export async function runBatch(
  _platform: Platform,
  _files: readonly BatchFile[],
  _options: BatchOptions,
  _target: BatchTarget,
  _watch: BatchWatch,
): Promise<ProducedFile[]> {
  throw new Error('not there yet');
}
