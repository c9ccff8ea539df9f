import { asBytes, setEntry, storedEntries } from '../objects';
import {
  PDFArray,
  PDFDict,
  PDFHexString,
  PDFName,
  PDFNumber,
  type PDFObject,
  PDFRawStream,
  PDFRef,
  PDFStream,
  PDFString,
} from '../pdflib';
import { byteString } from '../textString';

/** Needs no escapes. */
const PLAIN = /^[ -'*-[\]-~]*$/;

export type Reference = (ref: PDFRef) => string | undefined;

/**
 * An object that is no stream, in ASCII. `reference` writes a reference; an entry for which it gives nothing is left
 * out, and such an element is null. Strings are written from their bytes, so that none can end before its time.
 */
export function serialise(object: PDFObject, reference: Reference): string {
  function write(value: PDFObject): string | undefined {
    if (value instanceof PDFName) return value.asString();
    if (value instanceof PDFNumber) {
      // Boxes without limits hold such numbers. Without a point they would be integers, too large for readers.
      const number = value.asNumber();
      return Math.abs(number) > Number.MAX_SAFE_INTEGER ? `${BigInt(number)}.0` : value.toString();
    }
    if (value instanceof PDFRef) return reference(value);
    if (value instanceof PDFDict) {
      let text = '<<';
      for (const [key, entry] of storedEntries(value)) {
        const written = write(entry);
        if (written !== undefined) text += `${key.asString()} ${written}`;
      }
      return `${text}>>`;
    }
    if (value instanceof PDFArray) {
      let text = '[';
      for (let index = 0; index < value.size(); index++)
        text += `${index ? ' ' : ''}${write(value.get(index)) ?? 'null'}`;
      return `${text}]`;
    }
    const isSafe =
      value instanceof PDFString
        ? PLAIN.test(value.asString())
        : !(value instanceof PDFHexString) || /^[\da-f]*$/i.test(value.asString());
    return (isSafe ? value : byteString(asBytes(value) as Uint8Array)).toString();
  }
  return write(object) ?? 'null';
}

/** Any object as a file has it, under a number like "12 0". The data of a stream is shared, not copied. */
export function numberedObject(number: string, object: PDFObject, reference: Reference): (string | Uint8Array)[] {
  if (!(object instanceof PDFStream)) return [`${number} obj\n${serialise(object, reference)}\nendobj\n`];
  // The library completes the dictionaries of its own streams only when it writes them.
  if (!(object instanceof PDFRawStream)) object.updateDict();
  const data = object.getContents();
  const dict = object.dict.clone();
  setEntry(dict, 'Length', data.length);
  return [`${number} obj\n${serialise(dict, reference)}\nstream\n`, data, '\nendstream\nendobj\n'];
}
