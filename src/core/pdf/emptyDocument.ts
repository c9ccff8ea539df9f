import { documentOver } from './openPdf';
import { PDFCatalog, PDFContext } from './pdflib';

/** Until `writePageTree` gives it pages it must not be asked for them. */
export function emptyDocument(context = PDFContext.create()) {
  context.trailerInfo.Root = context.register(PDFCatalog.withContextAndPages(context, context.nextRef()));
  return documentOver(context);
}
