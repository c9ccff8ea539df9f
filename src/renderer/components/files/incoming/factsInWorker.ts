import type { DocumentFile } from '../../../pdf/opening/source';
import { startWorker } from '../../../pdf/workers/startWorker';

/** What waits for an answer when it ends never gets one. */
export function factsInWorker() {
  const { call, sendFile, end } = startWorker('fileFacts', {});
  let files = 0;
  return {
    async read({ bytes, password }: DocumentFile) {
      const name = `${++files}`;
      await sendFile(name, bytes);
      return call('read', name, password);
    },
    end,
  };
}
