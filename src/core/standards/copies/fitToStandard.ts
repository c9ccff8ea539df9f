import { t } from '../../i18n';
import type { PDFDocument } from '../../pdf/pdflib';
import type { PictureTools } from './pictureTools';
import type { PrintCopy, StandardExportReport } from './printCopy';

/** Not there yet. */
export async function fitToStandard(
  _doc: PDFDocument,
  { standard }: PrintCopy,
  _tools: PictureTools,
): Promise<StandardExportReport> {
  throw new Error(t('Cette version ne sait pas encore enregistrer {what}.', { what: standard }));
}
