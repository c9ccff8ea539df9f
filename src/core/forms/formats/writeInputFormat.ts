import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { writeScripts } from '../file/fieldScripts';
import type { InputFormat } from './fieldFormats';
import { formatScripts } from './formatScripts';

/** In place of the format that the field has, or none. Its sums and what else its triggers do stay. */
export function writeInputFormat(out: PDFDocument, field: PDFDict, format: InputFormat | null | undefined) {
  const { keystroke, format: show, validate } = format ? formatScripts(format) : {};
  writeScripts(out, field, { K: keystroke, F: show, V: validate });
}
