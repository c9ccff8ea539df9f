import { createCaller, type Reply } from '../../../shared/workerCalls';
import type { SheetDrawer } from './drawingWorker';

/** A worker that draws the pages of one file. */
export function startDrawer(brokenOff: () => string) {
  const worker = new Worker(new URL('./drawingWorker.ts', import.meta.url), { type: 'module' });
  const { call, takeReply, giveUp } = createCaller<SheetDrawer>(question =>
    // A copy of a long print would hold up the page.
    worker.postMessage(question, question.name === 'share' ? [question.values[0].buffer as ArrayBuffer] : []),
  );
  worker.onmessage = ({ data }: MessageEvent<Reply>) => takeReply(data);
  worker.onerror = cause => giveUp(new Error(brokenOff(), { cause }));
  return { call, end: () => worker.terminate() };
}
