import { openPdf } from '../pdf/openPdf';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { asTheyAre } from './asTheyAre';
import { cropToArea } from './cropToArea';
import { fitToSheets } from './fitToSheets';
import { imposePdf } from './imposition/imposePdf';
import { posterPdf } from './posterPdf';
import type { PrintLayout } from './printLayout';
import type { Face } from './sheet';
import { writeFaces } from './writeFaces';

/** The PDF of what is printed, a page for each face of a sheet. Each page of `built` is one that the user has chosen. */
export async function layoutForPrint(built: Uint8Array, layout: PrintLayout): Promise<Uint8Array> {
  const doc = await openPdf(built);
  const faces = facesOfLayout(doc, layout);
  return faces ? savePdf(await writeFaces(doc, faces)) : built;
}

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
