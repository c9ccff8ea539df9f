import type { SpreadsheetOptions } from '../../../core/exports/spreadsheet/planSheets';
import type { Rect } from '../../../core/geometry/geometry';
import type { RecognitionZone } from '../../../core/ocr/recognitionZones';
import { type ExportWatch, inExportWorker } from './inExportWorker';

export interface ExcelOptions extends SpreadsheetOptions {
  /** The name of the file: among others it names its sheets. */
  name?: string | undefined;
  /** Finished PDFs too, which go into the same workbook. */
  others?: readonly { name: string; bytes: Uint8Array }[] | undefined;
  /** For each page in turn, in its own space. */
  zones?: readonly (readonly RecognitionZone[])[] | undefined;
}

/** The tables and texts of a finished PDF as an Excel workbook. `isEmpty` says that there was no word to take over. */
export const exportExcel = (bytes: Uint8Array, options: ExcelOptions = {}, watch: ExportWatch = {}) =>
  inExportWorker('excel', bytes, watch, options);

/** The words in an area of the first page, in page space; null without any. */
export const exportAreaExcel = (bytes: Uint8Array, area: Rect) => inExportWorker('areaExcel', bytes, {}, area);
