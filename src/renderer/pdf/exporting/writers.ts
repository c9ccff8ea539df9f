import type { OcrWord } from '../../../core/ocr/words/ocrWord';
import type { ExportSource } from './exportSource';
import type { WordFormOptions } from './wordForm/writeWordForm';
import type { PlainTextOptions } from './plainText';

type Writer = (source: ExportSource, ...values: never[]) => Promise<unknown>;

/** Who makes files of other formats. Each is loaded with its first use, in a worker of its own. */
export const WRITERS = {
  pageCount: async ({ pdf }: ExportSource) => (await pdf()).numPages,
  withWordsInstead: async (source: ExportSource, words: readonly (readonly OcrWord[])[]) =>
    (await import('./withWordsInstead')).withWordsInstead(source, words),
  wordForm: async (source: ExportSource, options: WordFormOptions) =>
    (await import('./wordForm/writeWordForm')).writeWordForm(source, options),
  plainText: async (source: ExportSource, options: PlainTextOptions) =>
    (await import('./plainText')).plainText(source, options),
} satisfies Record<string, Writer>;

export type Writers = typeof WRITERS;
