import { unescapeXml } from '../../shared/xml';
import { allDicts } from '../pdf/cleanup';
import { streamAt } from '../pdf/objects';
import type { PDFDocument, PDFStream } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';
import { xmpIn } from './readXmp';

/** Of elements and attributes. */
const NAMES = /<[/?]?[\w:.-]+|[\w:.-]+\s*=\s*(?=["'])/g;

/** What XMP metadata say, comments and damaged places included, without the names of their properties. */
export const wordsOfXmp = (stream: PDFStream | undefined): string =>
  unescapeXml(new TextDecoder().decode(latin1Bytes(xmpIn(stream) ?? '')).replace(NAMES, ' '));

/** Of a document and of all its parts: pictures have metadata too. */
export const allWordsOfXmp = (doc: PDFDocument): string =>
  [...new Set(allDicts(doc).map(dict => streamAt(dict, 'Metadata')))].map(wordsOfXmp).join('\n');
