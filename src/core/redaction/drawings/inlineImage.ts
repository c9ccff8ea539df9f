import { joinBytes } from '../../../shared/joinBytes';
import { findInlineImageData } from '../../content/inlineImage';
import { type ContentOp, isDict, isName, isString, type Operand } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { dictAt, entryAt, pdfName, setEntry } from '../../pdf/objects';
import {
  PDFBool,
  type PDFDict,
  PDFHexString,
  PDFNumber,
  type PDFObject,
  PDFRawStream,
  type PDFStream,
} from '../../pdf/pdflib';
import { latin1Bytes, toHex } from '../../pdf/strings';

/** ISO 32000-1, tables 93 and 94. */
const KEYS = new Map([
  ['BPC', 'BitsPerComponent'],
  ['CS', 'ColorSpace'],
  ['D', 'Decode'],
  ['DP', 'DecodeParms'],
  ['F', 'Filter'],
  ['H', 'Height'],
  ['IM', 'ImageMask'],
  ['I', 'Interpolate'],
  ['W', 'Width'],
]);
const NAMES = new Map([
  ['G', 'DeviceGray'],
  ['RGB', 'DeviceRGB'],
  ['CMYK', 'DeviceCMYK'],
  ['I', 'Indexed'],
  ['AHx', 'ASCIIHexDecode'],
  ['A85', 'ASCII85Decode'],
  ['LZW', 'LZWDecode'],
  ['Fl', 'FlateDecode'],
  ['RL', 'RunLengthDecode'],
  ['CCF', 'CCITTFaxDecode'],
  ['DCT', 'DCTDecode'],
]);

/** An image that stands in the content itself, as one that can be drawn by a name. */
export function inlineImage(data: Uint8Array, { start, end }: ContentOp, resources: PDFDict): PDFStream | undefined {
  const { context } = resources;
  const dataStart = findInlineImageData(data, start + 2);
  const header = data.subarray(start + 2, dataStart - 3);
  const [entries] = parseContent(joinBytes([latin1Bytes('<<'), header, latin1Bytes('>>Do')])).at(0)?.args ?? [];
  if (!isDict(entries)) return undefined;

  const spaces = dictAt(resources, 'ColorSpace');
  function objectOf(value: Operand): PDFObject {
    if (isName(value)) return pdfName(NAMES.get(value.v) ?? value.v);
    if (isString(value)) return PDFHexString.of(toHex(value.v));
    if (Array.isArray(value)) return context.obj(value.map(objectOf));
    if (isDict(value)) return context.obj(Object.fromEntries(Array.from(value.v, ([key, of]) => [key, objectOf(of)])));
    return typeof value === 'number' ? PDFNumber.of(value) : value ? PDFBool.True : PDFBool.False;
  }
  const dict = context.obj({ Type: 'XObject', Subtype: 'Image' });
  for (const [key, value] of entries.v) {
    const isNamedSpace = key === 'CS' || key === 'ColorSpace';
    setEntry(
      dict,
      KEYS.get(key) ?? key,
      (isNamedSpace && isName(value) && entryAt(spaces, value.v)) || objectOf(value),
    );
  }
  return PDFRawStream.of(dict, data.slice(dataStart, end - 2));
}
