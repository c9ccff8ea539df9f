import { inCreationWorker } from './inCreationWorker';

/** Fails with a sentence for the user. */
export const xpsToPdf = (bytes: Uint8Array, title: string, signal?: AbortSignal): Promise<Uint8Array> =>
  inCreationWorker(signal, 'xpsToPdf', [bytes], title);
