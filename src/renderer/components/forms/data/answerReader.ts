import type { FormValues } from '../../../../core/forms/formValue';
import type { AnswersOfFile } from './answerWorker';

/** Reads the answers of files that don't belong to the document, one after the other. The page goes on meanwhile. */
export function startAnswerReader() {
  const worker = new Worker(new URL('./answerWorker.ts', import.meta.url), { type: 'module' });
  return {
    /** The worker gets the bytes themselves. */
    read: (bytes: Uint8Array) =>
      new Promise<FormValues>((resolve, reject) => {
        worker.onerror = reject;
        worker.onmessageerror = reject;
        worker.onmessage = ({ data }: MessageEvent<AnswersOfFile>) =>
          data.values ? resolve(data.values) : reject(Object.assign(data.error, { name: data.errorName }));
        worker.postMessage(bytes, [bytes.buffer as ArrayBuffer]);
      }),
    end: () => worker.terminate(),
  };
}
