import type { Rect } from '../../../core/geometry/geometry';
import { type ExportWatch, inExportWorker } from './inExportWorker';
import type { WordExportOptions } from './writeWord';

/** A finished PDF as a Word document. `isEmpty` says that it has no text, `numberedPages` how many had printed line numbers. */
export const exportWord = (bytes: Uint8Array, options: WordExportOptions, watch: ExportWatch = {}) =>
  inExportWorker('word', bytes, watch, options);

/** What stands in an area of the first page, in page space; null when that is nothing. */
export const exportAreaWord = (bytes: Uint8Array, area: Rect, title: string) =>
  inExportWorker('areaWord', bytes, {}, area, title);
