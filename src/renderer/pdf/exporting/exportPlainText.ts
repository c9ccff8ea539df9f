import { type ExportWatch, inExportWorker } from './inExportWorker';
import type { PlainTextOptions } from './writePlainText';

/** `lost` characters couldn't be written; without any text, the file `isEmpty`. */
export const exportPlainText = (bytes: Uint8Array, options: PlainTextOptions, watch: ExportWatch) =>
  inExportWorker('plainText', bytes, watch, options);
