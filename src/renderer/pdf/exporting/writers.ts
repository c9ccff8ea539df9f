import type { Rect } from '../../../core/document/geometry';
import type { ExportSource } from './exportSource';
import type { PlainTextOptions } from './plainText';
import type { WordExportOptions } from './word';

type Writer = (source: ExportSource, ...values: never[]) => Promise<unknown>;

/** Who makes files of other formats. Each is loaded with its first use, in a worker of its own. */
export const WRITERS = {
  pageCount: async ({ pdf }: ExportSource) => (await pdf()).numPages,
  plainText: async (source: ExportSource, options: PlainTextOptions) =>
    (await import('./plainText')).plainText(source, options),
  word: async (source: ExportSource, options: WordExportOptions) => (await import('./word')).writeWord(source, options),
  areaWord: async (source: ExportSource, area: Rect, title: string) =>
    (await import('./word')).writeAreaWord(source, area, title),
} satisfies Record<string, Writer>;

export type Writers = typeof WRITERS;
