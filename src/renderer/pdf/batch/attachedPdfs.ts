import { t } from '../../i18n';
import { callWorker } from '../workers/callWorker';
import { sendFile } from '../workers/filePieces';
import { unlessAborted } from '../workers/unlessAborted';
import type { AttachedReader } from './attachedWorker';

/** A file with the PDFs that are attached to it, in a worker until its `end`. */
export async function openAttached(bytes: Uint8Array, signal?: AbortSignal) {
  const worker = new Worker(new URL('./attachedWorker.ts', import.meta.url), { type: 'module' });
  const brokenOff = () => t('sa lecture s’est interrompue');
  const { call, end } = callWorker<AttachedReader>(worker, { brokenOff });
  await sendFile('file', [bytes], (piece, transfer) => worker.postMessage(piece, transfer), signal);
  return {
    list: () => unlessAborted(signal, call('list')),
    /** In the order of the portfolio; nothing when the file is none, or is protected. */
    inPortfolio: () => unlessAborted(signal, call('inPortfolio')),
    read: (rank: number) => unlessAborted(signal, call('read', rank)),
    replace: (rank: number, content: Uint8Array) => unlessAborted(signal, call('replace', rank, content)),
    save: () => unlessAborted(signal, call('save')),
    end,
  };
}

export type Attached = Awaited<ReturnType<typeof openAttached>>;
