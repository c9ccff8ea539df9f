import type { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { encryptDocument } from './encryptDocument';
import { type DocumentSecurity, isProtected } from './security';

export interface Protection {
  /** Without it, anyone can open the file. */
  security: DocumentSecurity | null;
  /** The passwords of the opened files: a protection that was kept may need one of them. */
  passwords: readonly string[];
}

/** Writes a finished document, encrypted where its protection asks for that. `version` is for the header. */
export const saveProtected = (doc: PDFDocument, protection: Protection | undefined, version?: string) =>
  isProtected(protection?.security)
    ? encryptDocument(doc, protection.security, { version, passwords: protection.passwords })
    : savePdf(doc, { version });
