import type { Combined, CombineFile, CombineOptions } from '../../../core/pages/combining/combineFiles';
import { orderFromWorker } from './buildInWorker';

/** `combineFiles` for a page, which goes on answering meanwhile. */
export const combineInWorker = (
  files: readonly CombineFile[],
  { onStep, ...options }: CombineOptions,
  signal?: AbortSignal,
) =>
  orderFromWorker<Combined>(
    files.map(({ bytes }, rank) => [`${rank}`, bytes]),
    { type: 'combine', files: files.map(({ bytes: _, ...file }) => file), options },
    { onStep, signal },
  );
