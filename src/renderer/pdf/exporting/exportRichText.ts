import type { Rect } from '../../../core/geometry/geometry';
import { type ExportWatch, inExportWorker } from './inExportWorker';
import type { RichTextOptions } from './writeRichText';

/** A finished PDF as an RTF or WordPerfect file. `isEmpty` says that it has no text. */
export const exportRichText = (bytes: Uint8Array, options: RichTextOptions, watch: ExportWatch = {}) =>
  inExportWorker('richText', bytes, watch, options);

/** The text in an area of the first page, in page space; null without any. */
export const exportAreaRtf = (bytes: Uint8Array, area: Rect, title: string) =>
  inExportWorker('areaRtf', bytes, {}, area, title);
