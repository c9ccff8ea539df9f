// Roles and classes are names, whose bytes are UTF-8 or, in older files, Latin-1.
import { asName, pdfName } from '../../pdf/objects';
import type { PDFDict, PDFName, PDFObject } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { decodeNameText } from '../../pdf/textString';

export function shownName(name: PDFObject | undefined): string | undefined {
  const bytes = asName(name);
  return bytes && decodeNameText(bytes);
}

/** Spelt as the document does that defines it in one of its maps. */
export const nameFor = (text: string, map: PDFDict | undefined): PDFName =>
  map?.keys().find(key => shownName(key) === text) ?? pdfName(latin1(new TextEncoder().encode(text)));
