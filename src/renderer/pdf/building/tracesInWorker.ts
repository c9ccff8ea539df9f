import type { TraceReport } from '../../../core/redaction/traces/trace';
import { orderFromWorker } from './buildInWorker';

export interface SearchedFile {
  bytes: Uint8Array;
  fileName: string;
  password: string | undefined;
}

/** `findTraces` for a page, which goes on answering meanwhile. */
export const tracesInWorker = (
  { bytes, fileName, password }: SearchedFile,
  removed: readonly string[],
  signal?: AbortSignal,
) => orderFromWorker<TraceReport>([['', bytes]], { type: 'traces', removed, fileName, password }, { signal });
