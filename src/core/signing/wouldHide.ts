import type { PDFDocument, PDFRef } from '../pdf/pdflib';
import type { SignaturePlace } from './request';
import { hidesInk } from './revisions/hidesInk';
import type { Unpack } from './revisions/imagesUnder';

/** Whether a signature here would lie over what is there: for those who have signed already, that is a change. */
export function wouldHide(
  doc: PDFDocument,
  { page, rect }: Extract<SignaturePlace, { page: number }>,
  unpack?: Unpack,
): Promise<boolean> {
  const { context } = doc;
  const pages = { context, root: context.trailerInfo.Root as PDFRef, at: context.lookup.bind(context) };
  const widget = context.obj({ Subtype: 'Widget', FT: 'Sig', Rect: [...rect] });
  return hidesInk(pages, { page: doc.getPage(page).ref, widget }, new Map(), unpack);
}
