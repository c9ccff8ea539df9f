import type { DocumentFile } from '../../../pdf/opening/source';
import { callWorker } from '../../../pdf/workers/callWorker';
import { sendFile } from '../../../pdf/workers/filePieces';
import type { FileFacts } from './fileFacts';

export type FactsReader = { read(id: string, password?: string): Promise<FileFacts> };

/** What waits for an answer when it ends never gets one. */
export function factsInWorker() {
  const worker = new Worker(new URL('./factsWorker.ts', import.meta.url), { type: 'module' });
  const { call, end } = callWorker<FactsReader>(worker);
  let files = 0;
  return {
    async read({ bytes, password }: DocumentFile) {
      const id = String(++files);
      if (bytes.length) await sendFile(id, [bytes], (piece, transfer) => worker.postMessage(piece, transfer));
      return call('read', id, password);
    },
    end,
  };
}
