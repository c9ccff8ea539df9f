import type { Rect } from '../../../core/geometry/geometry';
import type { OcrWord } from '../../../core/text/ocrWord';
import type { UnreadPages } from '../printing/unreadPages';
import type { ExcelOptions } from './exportExcel';
import type { ExportSource } from './exportSource';
import type { WordFormOptions } from './wordForm/writeWordForm';
import type { PlainTextOptions } from './writePlainText';
import type { PowerPointOptions } from './writePowerPoint';
import type { RichTextOptions } from './writeRichText';
import type { WordExportOptions } from './writeWord';
import type { XpsExportOptions } from './writeXps';

type Writer = (source: ExportSource, ...values: never[]) => Promise<unknown>;

/** Who makes files of other formats. Each is loaded with its first use, in a worker of its own. */
export const WRITERS = {
  withWordsInstead: async (source: ExportSource, words: readonly (readonly OcrWord[])[]) =>
    (await import('./withWordsInstead')).withWordsInstead(source, words),
  withUnreadPictures: async (source: ExportSource, unread: UnreadPages) =>
    (await import('./withUnreadPictures')).withUnreadPictures(source, unread),
  picturePdf: async (source: ExportSource) => (await import('./writePicturePdf')).writePicturePdf(source),
  wordForm: async (source: ExportSource, options: WordFormOptions) =>
    (await import('./wordForm/writeWordForm')).writeWordForm(source, options),
  powerPoint: async (source: ExportSource, options: PowerPointOptions) =>
    (await import('./writePowerPoint')).writePowerPoint(source, options),
  xps: async (source: ExportSource, options: XpsExportOptions) =>
    (await import('./writeXps')).writeXps(source, options),
  excel: async (source: ExportSource, options: ExcelOptions) =>
    (await import('./writeExcel')).writeExcel(source, options),
  areaExcel: async (source: ExportSource, area: Rect) => (await import('./writeExcel')).writeAreaExcel(source, area),
  richText: async (source: ExportSource, options: RichTextOptions) =>
    (await import('./writeRichText')).writeRichText(source, options),
  areaRtf: async (source: ExportSource, area: Rect, title: string) =>
    (await import('./writeRichText')).writeAreaRtf(source, area, title),
  word: async (source: ExportSource, options: WordExportOptions) =>
    (await import('./writeWord')).writeWord(source, options),
  areaWord: async (source: ExportSource, area: Rect, title: string) =>
    (await import('./writeWord')).writeAreaWord(source, area, title),
  plainText: async (source: ExportSource, options: PlainTextOptions) =>
    (await import('./writePlainText')).writePlainText(source, options),
} satisfies Record<string, Writer>;

export type Writers = typeof WRITERS;
