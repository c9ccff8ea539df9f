import { dictOf, nameAt, numberAt } from '../objects';
import { type PDFContext, PDFDict } from '../pdflib';
import { findWord, standsAt } from '../strings';
import { isRegular } from './byteClasses';
import { directLength } from './crossReferences';
import { ObjectParser } from './objectParser';

export interface FoundObject {
  number: number;
  offset: number;
  type: string | undefined;
}

const isDigit = (byte = 0) => byte >= 0x30 && byte <= 0x39;

/**
 * Goes through a file whose tables are damaged. The objects are in the order of the file, the trailers newest first, and
 * so are `streamTrailers`, the dictionaries of cross-reference streams.
 */
export function searchObjects(bytes: Uint8Array, context: PDFContext) {
  const parser = new ObjectParser(bytes, context);
  const objects: FoundObject[] = [];
  const trailers: PDFDict[] = [];
  const streamTrailers: PDFDict[] = [];
  const isWordAt = (word: string, at: number) =>
    standsAt(bytes, word, at) && !isRegular(bytes[at - 1] ?? 0) && !isRegular(bytes[at + word.length] ?? 0);

  for (let at = 0; at < bytes.length; at++) {
    const ref = isDigit(bytes[at]) && !isDigit(bytes[at - 1]) && parser.headerAt(at);
    if (ref) {
      const body = parser.body(directLength);
      const dict = dictOf(body);
      // Only an object stream has a number there.
      const type = numberAt(dict, 'First') === undefined ? nameAt(dict, 'Type') : 'ObjStm';
      objects.push({ number: ref.objectNumber, offset: at, type });
      if (dict && type === 'XRef') streamTrailers.unshift(dict);
      // The data of a stream may be a whole PDF.
      at = parser.at - 1;
    } else if (isWordAt('trailer', at) || isWordAt('xref', at)) {
      const word = findWord(bytes, 'trailer', at);
      if (word < 0) break;
      parser.at = word + 'trailer'.length;
      const trailer = parser.body(directLength);
      if (trailer instanceof PDFDict) trailers.unshift(trailer);
      // The engine passes over what stands between a table and its "startxref".
      const next = word > at ? findWord(bytes, 'startxref', word) : parser.at;
      if (next < 0) break;
      at = next - 1;
    }
  }
  return { objects, trailers, streamTrailers };
}
