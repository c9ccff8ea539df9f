import { asBytes, entryAt } from '../../pdf/objects';
import {
  PDFArray,
  PDFBool,
  type PDFContext,
  PDFDict,
  PDFName,
  PDFNull,
  PDFNumber,
  type PDFObject,
  PDFRef,
  PDFStream,
} from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { sameBytes } from '../../pdf/strings';

/** How the data of a stream is stored. */
const STORAGE = new Set(['/Length', '/Filter', '/DecodeParms', '/DL']);

/**
 * Whether two objects of two revisions mean the same, however they are written: entries in another order, values in
 * objects of their own, data compressed another way. What both refer to by the same number is not followed: `rely` hears
 * of it, and of the entry in which it stands.
 */
export function sameMeaning(
  [before, beforeContext]: readonly [PDFObject | undefined, PDFContext],
  [after, afterContext]: readonly [PDFObject | undefined, PDFContext],
  rely: (ref: PDFRef, key?: PDFName) => void,
): boolean {
  const compared = new Set<string>();
  function same(a: PDFObject | undefined, b: PDFObject | undefined, key?: PDFName): boolean {
    if (a instanceof PDFRef || b instanceof PDFRef) {
      if (a === b) {
        rely(a as PDFRef, key);
        return true;
      }
      const pair = `${a instanceof PDFRef ? a : ''} ${b instanceof PDFRef ? b : ''}`;
      // A ring of references comes back to the pair that is being compared.
      if (a instanceof PDFRef && b instanceof PDFRef) {
        if (compared.has(pair)) return true;
        compared.add(pair);
      }
      return same(beforeContext.lookup(a), afterContext.lookup(b));
    }
    if (!a || a === PDFNull || !b || b === PDFNull) return (!a || a === PDFNull) && (!b || b === PDFNull);
    if (a instanceof PDFNumber) return b instanceof PDFNumber && a.asNumber() === b.asNumber();
    if (a instanceof PDFName || a instanceof PDFBool) return a === b;
    if (a instanceof PDFArray) {
      if (!(b instanceof PDFArray) || a.size() !== b.size()) return false;
      return a.asArray().every((item, index) => same(item, b.get(index)));
    }
    if (a instanceof PDFDict) return b instanceof PDFDict && sameEntries(a, b);
    if (a instanceof PDFStream) return b instanceof PDFStream && sameEntries(a.dict, b.dict, STORAGE) && sameData(a, b);
    const [bytes, others] = [asBytes(a), asBytes(b)];
    return !!bytes && !!others && sameBytes(bytes, others);
  }

  function sameEntries(a: PDFDict, b: PDFDict, except?: ReadonlySet<string>) {
    const keys = new Set([...a.keys(), ...b.keys()]);
    for (const key of keys) {
      if (except?.has(key.asString())) continue;
      // Many programs leave out what an object is, others add it.
      if (key === PDFName.Type && !a.has(key)) continue;
      if (!same(a.get(key), b.get(key), key)) return false;
    }
    return true;
  }

  function sameData(a: PDFStream, b: PDFStream) {
    const isStoredAlike = ['Filter', 'DecodeParms'].every(key => same(entryAt(a.dict, key), entryAt(b.dict, key)));
    if (isStoredAlike && sameBytes(a.getContents(), b.getContents())) return true;
    const [data, others] = [readableBytes(a), readableBytes(b)];
    return !!data && !!others && sameBytes(data, others);
  }

  return same(before, after);
}
