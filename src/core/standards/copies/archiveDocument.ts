import { t } from '../../i18n';
import type { PDFDocument } from '../../pdf/pdflib';
import type { ArchiveCopy, PdfAExportReport } from './archiveCopy';
import type { PictureTools } from './pictureTools';

/** Not there yet. */
export async function archiveDocument(
  _doc: PDFDocument,
  _copy: ArchiveCopy,
  _tools: PictureTools,
): Promise<PdfAExportReport> {
  throw new Error(t('Cette version ne sait pas encore enregistrer {what}.', { what: t('une copie PDF/A') }));
}
