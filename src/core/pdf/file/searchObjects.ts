import { dictOf, nameAt } from '../objects';
import { type PDFContext, PDFDict } from '../pdflib';
import { standsAt } from '../strings';
import { isRegular } from './byteClasses';
import { directLength } from './crossReferences';
import { ObjectParser } from './objectParser';

export interface FoundObject {
  number: number;
  offset: number;
  /** It is an object stream. */
  holdsObjects: boolean;
}

/** Or a file of objects that never close would take hours. */
const MAX_REREADINGS = 10;

const isDigit = (byte = 0) => byte >= 0x30 && byte <= 0x39;

/** Goes through a file whose tables are damaged. The objects are in the order of the file, the trailers newest first. */
export function searchObjects(bytes: Uint8Array, context: PDFContext) {
  const parser = new ObjectParser(bytes, context);
  const objects: FoundObject[] = [];
  const trailers: PDFDict[] = [];
  let rereadable = MAX_REREADINGS * bytes.length;

  for (let at = 0; at < bytes.length; at++) {
    const ref = isDigit(bytes[at]) && !isDigit(bytes[at - 1]) && parser.headerAt(at);
    if (ref) {
      const bodyStart = parser.at;
      const body = parser.body(directLength);
      const dict = dictOf(body);
      const type = nameAt(dict, 'Type');
      objects.push({ number: ref.objectNumber, offset: at, holdsObjects: type === 'ObjStm' });
      if (dict && type === 'XRef') trailers.unshift(dict);
      // The data of a stream may be a whole PDF. An object that isn't closed may have swallowed the next ones.
      const isClosed = parser.accept('endstream') || parser.accept('endobj');
      if (!isClosed) rereadable -= parser.at - bodyStart;
      at = (isClosed || rereadable < 0 ? parser.at : bodyStart) - 1;
    } else if (standsAt(bytes, 'trailer', at) && !isRegular(bytes[at + 'trailer'.length] ?? 0)) {
      parser.at = at + 'trailer'.length;
      const trailer = parser.value();
      if (trailer instanceof PDFDict) trailers.unshift(trailer);
      rereadable -= parser.at - at;
      if (rereadable < 0) at = parser.at - 1;
    }
  }
  return { objects, trailers };
}
