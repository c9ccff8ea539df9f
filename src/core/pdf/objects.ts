// Entries of dictionaries, as files have them: one of the wrong kind counts as missing, where the library would throw.
import { PDFArray, PDFDict, PDFHexString, PDFName, PDFNumber, type PDFObject, PDFStream, PDFString } from './pdflib';

type Holder = PDFDict | undefined;

export const asDict = (object?: PDFObject) => (object instanceof PDFDict ? object : undefined);
export const asStream = (object?: PDFObject) => (object instanceof PDFStream ? object : undefined);
export const asNumber = (object?: PDFObject) => (object instanceof PDFNumber ? object.asNumber() : undefined);
/** Without its slash, one character for each byte. */
export const asName = (object?: PDFObject) => (object instanceof PDFName ? object.decodeText() : undefined);
export const asBytes = (object?: PDFObject) =>
  object instanceof PDFString || object instanceof PDFHexString ? object.asBytes() : undefined;
/** The elements of an array, with references followed. */
export const asList = (object?: PDFObject) =>
  object instanceof PDFArray ? object.asArray().map((_, index) => object.lookup(index)) : undefined;

export const objectAt = (dict: Holder, key: string) => dict?.lookup(PDFName.of(key));
export const dictAt = (dict: Holder, key: string) => asDict(objectAt(dict, key));
export const streamAt = (dict: Holder, key: string) => asStream(objectAt(dict, key));
export const numberAt = (dict: Holder, key: string) => asNumber(objectAt(dict, key));
export const nameAt = (dict: Holder, key: string) => asName(objectAt(dict, key));
export const bytesAt = (dict: Holder, key: string) => asBytes(objectAt(dict, key));
export const listAt = (dict: Holder, key: string) => asList(objectAt(dict, key));
export const numbersAt = (dict: Holder, key: string) => listAt(dict, key)?.map(asNumber);

/** An entry that may hold one object or an array of them. */
export function oneOrManyAt(dict: Holder, key: string): (PDFObject | undefined)[] {
  const object = objectAt(dict, key);
  return asList(object) ?? (object ? [object] : []);
}

/** An entry of a page or of the nearest node above it. In damaged files the parents may form a ring. */
export function inheritedAt(page: PDFDict, key: string): PDFObject | undefined {
  const seen = new Set<PDFDict>();
  for (let node: Holder = page; node && !seen.has(node); node = dictAt(node, 'Parent')) {
    const object = objectAt(node, key);
    if (object) return object;
    seen.add(node);
  }
  return undefined;
}
