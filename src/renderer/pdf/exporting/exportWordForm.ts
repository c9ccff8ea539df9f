import { type ExportWatch, inExportWorker } from './inExportWorker';
import type { WordFormOptions } from './wordForm/writeWordForm';

/** A Word file whose pages look like those of a finished PDF, whose bytes are used up. */
export const exportWordForm = (bytes: Uint8Array, options: WordFormOptions, watch: ExportWatch = {}) =>
  inExportWorker('wordForm', bytes, watch, options);
