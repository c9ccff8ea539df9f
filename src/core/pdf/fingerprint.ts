import { asList, asText, entriesOf } from './objects';
import { PDFDict, type PDFObject, PDFStream } from './pdflib';
import { latin1 } from './strings';

/** A text that is the same for objects of the same content, whatever their numbers. It looks only so deep. */
export function fingerprint(object: PDFObject | undefined, depth = 3): string {
  const text = asText(object);
  if (text !== undefined) return JSON.stringify(text);
  if (object instanceof PDFStream) return JSON.stringify(latin1(object.getContents()));
  const inner = (value: PDFObject | undefined) => (depth > 0 ? fingerprint(value, depth - 1) : '');
  if (object instanceof PDFDict)
    return `<${entriesOf(object)
      .map(([key, value]) => `${key} ${inner(value)}`)
      .sort()}>`;
  const list = asList(object);
  return list ? `[${list.map(inner)}]` : String(object);
}
