import { callWorker } from '../workers/callWorker';
import type { SheetDrawer } from './drawingWorker';

/** A worker that draws the pages of one file. */
export function startDrawer(brokenOff: () => string) {
  const worker = new Worker(new URL('./drawingWorker.ts', import.meta.url), { type: 'module' });
  return callWorker<SheetDrawer>(worker, {
    brokenOff,
    // A copy of a long print would hold up the page.
    transfer: question => (question.name === 'share' ? [question.values[0].buffer as ArrayBuffer] : []),
  });
}
