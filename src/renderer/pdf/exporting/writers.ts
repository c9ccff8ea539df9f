import type { Rect } from '../../../core/document/geometry';
import type { OcrWord } from '../../../core/ocr/words/ocrWord';
import type { UnreadPages } from '../printing/unreadPages';
import type { ExcelOptions } from './excel';
import type { ExportSource } from './exportSource';
import type { PlainTextOptions } from './plainText';
import type { PowerPointOptions } from './powerPointWriter';
import type { RichTextOptions } from './richText';
import type { WordExportOptions } from './word';
import type { WordFormOptions } from './wordForm/writeWordForm';
import type { XpsExportOptions } from './xpsWriter';

type Writer = (source: ExportSource, ...values: never[]) => Promise<unknown>;

/** Who makes files of other formats. Each is loaded with its first use, in a worker of its own. */
export const WRITERS = {
  withWordsInstead: async (source: ExportSource, words: readonly (readonly OcrWord[])[]) =>
    (await import('./withWordsInstead')).withWordsInstead(source, words),
  withUnreadPictures: async (source: ExportSource, unread: UnreadPages) =>
    (await import('./unreadPictures')).withUnreadPictures(source, unread),
  wordForm: async (source: ExportSource, options: WordFormOptions) =>
    (await import('./wordForm/writeWordForm')).writeWordForm(source, options),
  powerPoint: async (source: ExportSource, options: PowerPointOptions) =>
    (await import('./powerPointWriter')).writePowerPoint(source, options),
  xps: async (source: ExportSource, options: XpsExportOptions) =>
    (await import('./xpsWriter')).writeXps(source, options),
  excel: async (source: ExportSource, options: ExcelOptions) =>
    (await import('./writeExcel')).writeExcel(source, options),
  areaExcel: async (source: ExportSource, area: Rect) => (await import('./writeExcel')).writeAreaExcel(source, area),
  richText: async (source: ExportSource, options: RichTextOptions) =>
    (await import('./richText')).writeRichText(source, options),
  areaRtf: async (source: ExportSource, area: Rect, title: string) =>
    (await import('./richText')).writeAreaRtf(source, area, title),
  word: async (source: ExportSource, options: WordExportOptions) => (await import('./word')).writeWord(source, options),
  areaWord: async (source: ExportSource, area: Rect, title: string) =>
    (await import('./word')).writeAreaWord(source, area, title),
  plainText: async (source: ExportSource, options: PlainTextOptions) =>
    (await import('./plainText')).plainText(source, options),
} satisfies Record<string, Writer>;

export type Writers = typeof WRITERS;
