import { unescapeXml } from '../../shared/xml';
import { allDicts } from '../pdf/cleanup';
import { streamAt } from '../pdf/objects';
import type { PDFDocument, PDFStream } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';
import { xmpIn } from './readXmp';

/** The names of elements and attributes. */
const NAMES = /<[/?]?[\w:.-]+|[\w:.-]+\s*=\s*(?=["'])/g;

/** What XMP metadata say, comments and damaged places included, without the names of their properties. */
export const wordsOfXmp = (stream: PDFStream | undefined): string =>
  unescapeXml(new TextDecoder().decode(latin1Bytes(xmpIn(stream) ?? '')).replace(NAMES, ' '));

/** What the metadata of a document and of all its parts say: pictures have some too. */
export const allWordsOfXmp = (doc: PDFDocument): string =>
  [...new Set(allDicts(doc).map(dict => streamAt(dict, 'Metadata')))].map(wordsOfXmp).join('\n');
