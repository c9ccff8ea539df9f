import { createCaller } from '../../../../shared/workerCalls';
import type { AnswerCollector } from './answerCollector';

/** The bytes of the files go over to the worker, and are gone here. */
export function collectInWorker(): AnswerCollector & { end(): void } {
  const worker = new Worker(new URL('./collectWorker.ts', import.meta.url), { type: 'module' });
  const { call, takeReply, giveUp } = createCaller<AnswerCollector>(question =>
    worker.postMessage(
      question,
      question.values.flatMap(value => (value instanceof Uint8Array ? (value.buffer as ArrayBuffer) : [])),
    ),
  );
  worker.onmessage = ({ data }) => takeReply(data);
  worker.onerror = ({ message }) => giveUp(new Error(message));
  return {
    read: (file, bytes, format) => call('read', file, bytes, format),
    write: (format, fileColumn) => call('write', format, fileColumn),
    end: () => worker.terminate(),
  };
}
