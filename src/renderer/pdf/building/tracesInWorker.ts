import type { TraceReport } from '../../../core/redaction/traces/trace';
import { startBuilder } from './buildInWorker';

export interface SearchedFile {
  bytes: Uint8Array;
  fileName: string;
  password: string | undefined;
}

/** After it, the memory is given back: many parts of a document come one after the other. */
const IDLE_MS = 2000;

const idle = new Set<ReturnType<typeof startBuilder>>();

/** `findTraces` for a page, which goes on answering meanwhile. */
export async function tracesInWorker(
  { bytes, fileName, password }: SearchedFile,
  removed: readonly string[],
  signal?: AbortSignal,
): Promise<TraceReport> {
  signal?.throwIfAborted();
  const [builder = startBuilder()] = idle;
  idle.delete(builder);
  try {
    return await builder.make<TraceReport>([['', bytes]], { type: 'traces', removed, fileName, password }, { signal });
  } finally {
    if (builder.isIdle()) {
      idle.add(builder);
      setTimeout(() => idle.delete(builder) && builder.end(), IDLE_MS);
    } else builder.end();
  }
}
