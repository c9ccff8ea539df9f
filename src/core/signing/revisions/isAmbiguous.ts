import { lacksEnd } from '../../pdf/file/lacksEnd';
import { isAmbiguous as hasTwoMeanings, ObjectParser } from '../../pdf/file/objectParser';
import { entryAt, numberAt } from '../../pdf/objects';
import { PDFArray, PDFDict, type PDFObject, type PDFRef, PDFStream } from '../../pdf/pdflib';
import type { Revision } from './revision';

/** Whether an update can be read in more than one way: what one reader shows, another may not. */
export function isAmbiguous(revision: Revision, touched: Iterable<PDFRef>): boolean {
  const { bytes, tables, objects } = revision;
  if (tables.ambiguous || lacksEnd(bytes)) return true;
  for (const ref of touched)
    if (!objects.isCertain(ref.objectNumber) || saysTwice(asWritten(revision, ref))) return true;
  return false;
}

/** What was deciphered is another object, of which the parser has said nothing. */
function asWritten({ bytes, context, objects, trailer, at }: Revision, ref: PDFRef): PDFObject | undefined {
  const place = objects.places.get(ref.objectNumber);
  if (typeof place !== 'number' || !entryAt(trailer, 'Encrypt')) return at(ref);
  const parser = new ObjectParser(bytes, context);
  return parser.headerAt(place) && parser.body(dict => numberAt(dict, 'Length'));
}

function saysTwice(object: PDFObject | undefined): boolean {
  if (object instanceof PDFStream) return saysTwice(object.dict);
  if (object instanceof PDFArray) return hasTwoMeanings(object) || object.asArray().some(saysTwice);
  // Some programs give a signature two types. It is judged elsewhere.
  if (!(object instanceof PDFDict) || (entryAt(object, 'ByteRange') && !entryAt(object, 'Rect'))) return false;
  return hasTwoMeanings(object) || object.values().some(saysTwice);
}
