import type { OcrWord } from '../../../core/ocr/words/ocrWord';
import type { ExportSource } from './exportSource';

type Writer = (source: ExportSource, ...values: never[]) => Promise<unknown>;

/** Who makes files of other formats. Each is loaded with its first use, in a worker of its own. */
export const WRITERS = {
  pageCount: async ({ pdf }: ExportSource) => (await pdf()).numPages,
  withWordsInstead: async (source: ExportSource, words: readonly (readonly OcrWord[])[]) =>
    (await import('./withWordsInstead')).withWordsInstead(source, words),
} satisfies Record<string, Writer>;

export type Writers = typeof WRITERS;
