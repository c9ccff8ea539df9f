import { startWorker } from '../workers/startWorker';

/** A worker that draws the pages of one file. */
export const startDrawer = (brokenOff: () => string) => startWorker('drawing', { brokenOff });
