import { callWorker } from '../../../pdf/workers/callWorker';
import type { AnswerCollector } from './answerCollector';

/** The bytes of the files go over to the worker, and are gone here. */
export function collectInWorker(): AnswerCollector & { end(): void } {
  const worker = new Worker(new URL('./collectWorker.ts', import.meta.url), { type: 'module' });
  const { call, end } = callWorker<AnswerCollector>(worker, {
    transfer: ({ values }) =>
      values.flatMap(value => (value instanceof Uint8Array ? (value.buffer as ArrayBuffer) : [])),
  });
  return {
    read: (file, bytes, format) => call('read', file, bytes, format),
    write: (format, fileColumn) => call('write', format, fileColumn),
    end,
  };
}
