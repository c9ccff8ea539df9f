import { asNumber, dictAt, entryAt, nameAt, textAt } from '../pdf/objects';
import { PDFArray, type PDFDict, type PDFObject, PDFRef } from '../pdf/pdflib';

const ADDRESS = /^(?:(?:https?|ftp):\/\/|mailto:)\S/i;

/** Whether a link leads somewhere. Named places and actions are taken at their word. */
export function validLink(link: PDFDict, pages: ReadonlySet<PDFObject>, pageCount: number): boolean {
  const [place, action] = [entryAt(link, 'Dest'), dictAt(link, 'A')];
  if (!place && !action) return false;
  if (place instanceof PDFArray) {
    const page = place.size() ? place.get(0) : undefined;
    const number = asNumber(page) ?? -1;
    return page instanceof PDFRef ? pages.has(page) : number >= 0 && number < pageCount;
  }
  if (nameAt(action, 'S') !== 'URI') return true;
  return ADDRESS.test((textAt(action, 'URI') ?? '').trim());
}
