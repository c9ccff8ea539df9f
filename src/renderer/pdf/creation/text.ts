import { inCreationWorker } from './inCreationWorker';

export const textToPdf = (text: string, title: string, signal?: AbortSignal): Promise<Uint8Array> =>
  inCreationWorker(signal, 'textToPdf', [], text, title);
