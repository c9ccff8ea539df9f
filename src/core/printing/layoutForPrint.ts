import { pageRotation, visibleBox } from '../pages/pageBoxes';
import { openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { cropToArea } from './cropToArea';
import { fitToSheets } from './fitToSheets';
import { placeShown, shownSize } from './placeShown';
import { posterPdf } from './posterPdf';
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
export function facesOfLayout(doc: PDFDocument, layout: PrintLayout): Face[] | null {
  const { area, poster, imposition, scaling = 'actual', reverse } = layout;
  const isFitted = scaling !== 'actual';
  if (!(area || poster || imposition || isFitted || reverse)) return null;

  const chosen = area ? doc.getPages().map(page => cropToArea(page, area)) : doc.getPages();
  const pages = chosen.map((page): PrintedPage => ({ page, box: visibleBox(page), rotation: pageRotation(page) }));
  const faces = poster ? posterPdf(pages, poster) : isFitted ? fitToSheets(pages, layout) : pages.map(asShown);
  return reverse ? faces.reverse() : faces;
}

/** On a sheet of its own size. */
const asShown = (page: PrintedPage): Face => ({
  ...shownSize(page),
  draw: sheet => sheet.paint(page, placeShown(page, [0, 0])),
});
