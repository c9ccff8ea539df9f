import { nameAt } from '../../pdf/objects';
import { type PDFContext, PDFDict, type PDFObject, type PDFRef } from '../../pdf/pdflib';
import { sameMeaning } from './sameMeaning';

export type IsSame = (before: PDFObject | undefined, after: PDFObject | undefined) => boolean;

const isPage = (object: PDFObject | undefined) =>
  object instanceof PDFDict && ['Page', 'Pages'].includes(nameAt(object, 'Type') ?? '');

/** Whether objects of two versions of a file mean the same, with all that they lead to, but for other pages. */
export function createSameness(before: PDFContext, after: PDFContext): IsSame {
  const known = new Map<PDFRef, boolean>();
  return (was, is) => {
    const relied = new Set<PDFRef>();
    const rely = (ref: PDFRef) => {
      if (!known.get(ref)) relied.add(ref);
    };
    if (!sameMeaning([was, before], [is, after], rely)) return false;
    // The loop also goes through what is found meanwhile.
    for (const ref of relied) {
      const [old, now] = [before.lookup(ref), after.lookup(ref)];
      if (isPage(old) && isPage(now)) continue;
      if (known.get(ref) ?? sameMeaning([old, before], [now, after], rely)) continue;
      known.set(ref, false);
      return false;
    }
    for (const ref of relied) known.set(ref, true);
    return true;
  };
}
