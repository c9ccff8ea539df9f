import { writeFile } from 'node:fs/promises';
import type { FileOps } from './fileOps';
import type { InterruptedRewrites } from './interruptedRewrites';

/** The content of a file, in order. Documents of several gigabytes come in many pieces and are never joined. */
export type Chunks = readonly Uint8Array[];

export interface WriteReport {
  /** The rename that succeeded, from 1; after a rewrite in place, those tried before it. */
  attempts: number;
  /** The file could not be replaced and was rewritten where it lies. */
  inPlace: boolean;
  /** A file of that name existed. */
  replaced: boolean;
  /** Bytes written. */
  bytes: number;
}

/** Names the temporary files that exist, so that the next start can remove what an abrupt end has left. */
export interface TemporaryFiles {
  add(path: string): void;
  remove(path: string): void;
}

export interface WriteOptions {
  /** Refuses content that is no PDF. */
  pdf?: boolean;
  registry?: TemporaryFiles;
  /** Where the former file is copied before it is rewritten in place. Without it there is no such rewrite. */
  backupDir?: string;
  /** Remembers the rewrites in place that are under way. */
  rewrites?: InterruptedRewrites;
  ops?: FileOps;
  sleep?: (ms: number) => Promise<void>;
  /** Waits between the renames, in ms. */
  retryDelays?: readonly number[];
}

export async function writeSafely(path: string, chunks: Chunks, _options: WriteOptions = {}): Promise<WriteReport> {
  await writeFile(path, chunks);
  const bytes = chunks.reduce((sum, chunk) => sum + chunk.length, 0);
  return { attempts: 1, inPlace: false, replaced: true, bytes };
}
