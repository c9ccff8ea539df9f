import type { PageRef } from '../document/pageRef';
import { DEFAULT_PDFA_LEVEL, type PdfALevel } from '../metadata/standard';
import type { ArchiveCopy, PdfAExportReport } from '../standards/copies/archiveCopy';
import type { BuildOptions, Sources } from './build';
import { buildPdfDetailed } from './buildPdf';

export interface PdfAExportOptions extends BuildOptions, Omit<ArchiveCopy, 'level'> {
  level?: PdfALevel;
}

/** Builds a copy for the archive, with the report on what it has changed and could not mend. */
export async function exportPdfA(
  sources: Sources,
  pages: readonly PageRef[],
  { level = DEFAULT_PDFA_LEVEL, creator, ...options }: PdfAExportOptions = {},
) {
  const pdfa = { level, ...(creator !== undefined && { creator }) };
  const built = await buildPdfDetailed(sources, pages, { ...options, pdfa });
  return { bytes: built.bytes, report: built.pdfa as PdfAExportReport };
}
