import { pageRotation, visibleBox } from '../pages/pageBoxes';
import { openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import type { PrintLayout } from './printLayout';
import type { Face, PrintedPage } from './sheet';
import { writeFaces } from './writeFaces';

/** The PDF of what is printed, a page for each face of a sheet. Each page of `built` is one that the user has chosen. */
export async function layoutForPrint(built: Uint8Array, layout: PrintLayout): Promise<Uint8Array> {
  const doc = await openPdf(built);
  const faces = facesOfLayout(doc, layout);
  return faces ? savePdf(await writeFaces(doc, faces)) : built;
}

/** All faces of a layout, none of them drawn yet. Null when the pages are printed as they are. */
export function facesOfLayout(doc: PDFDocument, _layout: PrintLayout): Face[] | null {
  const pages = doc
    .getPages()
    .map((page): PrintedPage => ({ page, box: visibleBox(page), rotation: pageRotation(page) }));
  return pages.length ? null : [];
}
