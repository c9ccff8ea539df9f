import { type ExportWatch, inExportWorker } from './inExportWorker';
import type { XpsExportOptions } from './writeXps';

/** An XPS file with a picture of each page of a finished PDF, whose bytes are used up. */
export const exportXps = (bytes: Uint8Array, options: XpsExportOptions, watch: ExportWatch = {}) =>
  inExportWorker('xps', bytes, watch, options);
