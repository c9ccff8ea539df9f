import type { XpsAsPdf } from '../../../core/xps/xpsToPdf';
import { inCreationWorker } from './inCreationWorker';

/** Fails with a sentence for the user. */
export const xpsToPdf = (bytes: Uint8Array, title: string, signal?: AbortSignal): Promise<XpsAsPdf> =>
  inCreationWorker(signal, 'xpsToPdf', [bytes], title);
