import type { ExportSource } from './exportSource';
import type { PlainTextOptions } from './plainText';
import type { PowerPointOptions } from './powerPointWriter';
import type { XpsExportOptions } from './xpsWriter';

type Writer = (source: ExportSource, ...values: never[]) => Promise<unknown>;

/** Who makes files of other formats. Each is loaded with its first use, in a worker of its own. */
export const WRITERS = {
  pageCount: async ({ pdf }: ExportSource) => (await pdf()).numPages,
  powerPoint: async (source: ExportSource, options: PowerPointOptions) =>
    (await import('./powerPointWriter')).writePowerPoint(source, options),
  xps: async (source: ExportSource, options: XpsExportOptions) =>
    (await import('./xpsWriter')).writeXps(source, options),
  plainText: async (source: ExportSource, options: PlainTextOptions) =>
    (await import('./plainText')).plainText(source, options),
} satisfies Record<string, Writer>;

export type Writers = typeof WRITERS;
