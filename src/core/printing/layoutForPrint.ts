import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import { asTheyAre } from './asTheyAre';
import { cropToArea } from './cropToArea';
import { fitToSheets } from './fitToSheets';
import { imposePdf } from './imposition/imposePdf';
import { posterPdf } from './posterPdf';
import type { PrintLayout } from './printLayout';
import type { Face } from './sheet';

/** All faces of a layout, none of them drawn yet. Null when the pages are printed as they are. */
export function facesOfLayout(doc: PDFDocument, layout: PrintLayout): Face[] | null {
  const { area, reverse } = layout;
  const pages = area ? doc.getPages().map(page => cropToArea(page, area)) : doc.getPages();
  const faces = arrange(pages, layout) ?? (area || reverse ? asTheyAre(pages) : null);
  return reverse && faces ? faces.reverse() : faces;
}

function arrange(pages: readonly PDFPage[], layout: PrintLayout): Face[] | null {
  const { poster, imposition, scaling = 'actual' } = layout;
  if (poster) return posterPdf(pages, poster);
  if (imposition) return imposePdf(pages, imposition);
  return scaling === 'actual' ? null : fitToSheets(pages, layout);
}
