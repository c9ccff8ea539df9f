import type { ExportSource } from './exportSource';
import type { PlainTextOptions } from './plainText';

type Writer = (source: ExportSource, ...values: never[]) => Promise<unknown>;

/** Who makes files of other formats. Each is loaded with its first use, in a worker of its own. */
export const WRITERS = {
  pageCount: async ({ pdf }: ExportSource) => (await pdf()).numPages,
  plainText: async (source: ExportSource, options: PlainTextOptions) =>
    (await import('./plainText')).plainText(source, options),
} satisfies Record<string, Writer>;

export type Writers = typeof WRITERS;
