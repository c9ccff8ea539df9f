import type { Combined, CombineFile, CombineOptions } from '../../../core/build/combineFiles';
import { orderFromWorker } from './buildInWorker';

/** `combineFiles` for a page, which goes on answering meanwhile. Of files that the browser keeps it reads one at a time. */
export const combineInWorker = (
  files: readonly (Omit<CombineFile, 'bytes'> & { bytes: Uint8Array | Blob })[],
  { onStep, ...options }: CombineOptions,
  signal?: AbortSignal,
) =>
  orderFromWorker<Combined>(
    files.map(({ bytes }, rank) => [`${rank}`, bytes]),
    { type: 'combine', files: files.map(({ bytes: _, ...file }) => file), options },
    { onStep, signal },
  );
