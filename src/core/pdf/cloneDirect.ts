import { storedEntries } from './objects';
import {
  PDFArray,
  PDFCatalog,
  type PDFContext,
  PDFDict,
  type PDFName,
  type PDFObject,
  PDFPageLeaf,
  PDFRawStream,
  PDFRef,
  PDFStream,
} from './pdflib';

/**
 * An object anew in `context`, with all that stands directly in it; `map` may exchange its references and strings, and is
 * told the key of what is an entry of a dictionary.
 * A stream shares its data with the original, so data is replaced, never changed in place.
 */
export function cloneDirect<Kind extends PDFObject>(
  object: Kind,
  context: PDFContext,
  map: (value: PDFObject, key?: PDFName) => PDFObject = value => value,
): Kind {
  function clone(value: PDFObject, key?: PDFName): PDFObject {
    if (value instanceof PDFRef) return map(value, key);
    if (value instanceof PDFDict) {
      const entries = new Map<PDFName, PDFObject>();
      for (const [key, entry] of storedEntries(value)) entries.set(key, clone(entry, key));
      const kind = value instanceof PDFPageLeaf ? PDFPageLeaf : value instanceof PDFCatalog ? PDFCatalog : PDFDict;
      return kind.fromMapWithContext(entries, context);
    }
    if (value instanceof PDFArray) {
      const array = PDFArray.withContext(context);
      for (let index = 0; index < value.size(); index++) array.push(clone(value.get(index)));
      return array;
    }
    if (value instanceof PDFStream) return PDFRawStream.of(clone(value.dict) as PDFDict, value.getContents());
    return map(value, key);
  }
  return clone(object) as Kind;
}
