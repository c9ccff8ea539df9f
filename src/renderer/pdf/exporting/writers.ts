import type { Rect } from '../../../core/document/geometry';
import type { ExcelOptions } from './excel';
import type { ExportSource } from './exportSource';
import type { PlainTextOptions } from './plainText';

type Writer = (source: ExportSource, ...values: never[]) => Promise<unknown>;

/** Who makes files of other formats. Each is loaded with its first use, in a worker of its own. */
export const WRITERS = {
  pageCount: async ({ pdf }: ExportSource) => (await pdf()).numPages,
  excel: async (source: ExportSource, options: ExcelOptions) =>
    (await import('./writeExcel')).writeExcel(source, options),
  areaExcel: async (source: ExportSource, area: Rect) => (await import('./writeExcel')).writeAreaExcel(source, area),
  plainText: async (source: ExportSource, options: PlainTextOptions) =>
    (await import('./plainText')).plainText(source, options),
} satisfies Record<string, Writer>;

export type Writers = typeof WRITERS;
