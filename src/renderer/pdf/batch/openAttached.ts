import { t } from '../../i18n';
import { type Started, startWorker } from '../workers/startWorker';

export type Attached = Started<'attachedPdfs'>;

/** A file with the PDFs that are attached to it, in a worker until its `end`. */
export async function openAttached(bytes: Uint8Array, signal?: AbortSignal): Promise<Attached> {
  const worker = startWorker('attachedPdfs', { signal, brokenOff: () => t('sa lecture s’est interrompue') });
  await worker.sendFile('file', bytes);
  return worker;
}
