import { CLAIM_KEYS } from '../metadata/infoKeys';
import { pdfaPart } from '../metadata/pdfaPart';
import { entryAt, infoOf } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';

/** PDF/A-1 and PDF/X do. */
export const forbidsObjectStreams = (doc: PDFDocument) =>
  pdfaPart(doc) === 1 || CLAIM_KEYS.some(key => entryAt(infoOf(doc), key));
