import type { readInWorker } from './readInWorker';

let reader: Promise<{ readInWorker: typeof readInWorker }> | undefined;

/** Asks about a page of a file. */
export const askReader: typeof readInWorker = async (...asked) => {
  reader ??= import('./readInWorker');
  return (await reader).readInWorker(...asked);
};
