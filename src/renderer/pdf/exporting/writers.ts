import type { Rect } from '../../../core/geometry/geometry';
import type { OcrWord } from '../../../core/text/ocrWord';
import type { UnreadPages } from '../printing/unreadPages';
import { handOver } from '../workers/handOver';
import { nowAndThen } from '../workers/nowAndThen';
import type { PageSide } from '../workers/workerMessages';
import type { ExcelOptions } from './exportExcel';
import type { ExportSource } from './exportSource';
import { sourceOf } from './sourceOf';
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

export interface ExportPage {
  onProgress(done: number, total: number): Promise<void>;
}

/** For the worker of one export. */
export const createExporter = ({ ask }: PageSide<ExportPage>) => ({
  async write(name: keyof Writers, bytes: Uint8Array, password: string | undefined, values: readonly unknown[]) {
    const onProgress = nowAndThen((done, total) => void ask('onProgress', done, total));
    const source = sourceOf(new Blob([bytes as Uint8Array<ArrayBuffer>]), password, onProgress);
    const made = await (WRITERS[name] as (...all: unknown[]) => Promise<unknown>)(source, ...values);
    return handOver({ made, lostText: [...source.lostText].sort(([a], [b]) => a - b) });
  },
});
