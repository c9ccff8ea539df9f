import type { RichTextOptions } from './richText';
import { type ExportWatch, inExportWorker } from './inExportWorker';

/** A finished PDF as an RTF or WordPerfect file. The bytes are used up. */
export const exportRichText = (bytes: Uint8Array, options: RichTextOptions, watch: ExportWatch = {}) =>
  inExportWorker('richText', bytes, watch, options);
