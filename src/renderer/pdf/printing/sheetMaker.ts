import { openPdf } from '../../../core/pdf/openPdf';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { savePdf } from '../../../core/pdf/savePdf';
import { facesOfLayout } from '../../../core/printing/layoutForPrint';
import type { PrintLayout } from '../../../core/printing/printLayout';
import { writeFaces } from '../../../core/printing/writeFaces';
import { encryptDocument } from '../../../core/protection/encryptDocument';
import type { DocumentSecurity } from '../../../core/protection/security';
import { asTheyAre } from './asTheyAre';

export interface SheetOrder {
  layout: PrintLayout;
  comments: boolean;
  fieldsOnly: boolean;
  /** Only so many faces are written. */
  first?: number | undefined;
  /** Without it, anyone can open the sheets. */
  protection?: Protection | undefined;
}

interface Protection {
  security: DocumentSecurity;
  /** Those of the document's files: a protection that was kept may need one of them. */
  passwords: readonly string[];
}

export interface Sheets {
  bytes: Uint8Array;
  /** Of the whole layout, though fewer may have been written. */
  faces: number;
}

export interface SheetMaker {
  make(order: SheetOrder): Promise<Sheets>;
}

/** Lays a built document out as often as it is asked. */
export function createSheetMaker(file: Uint8Array): SheetMaker {
  let ready: { key: string; doc: Promise<PDFDocument> } | undefined;

  return {
    async make({ layout, comments, fieldsOnly, first = Number.POSITIVE_INFINITY, protection }) {
      const key = JSON.stringify([comments, fieldsOnly]);
      if (ready?.key !== key) ready = { key, doc: openPdf(file) };
      const doc = await ready.doc;
      const faces = facesOfLayout(doc, layout);
      const all = faces ?? asTheyAre(doc);
      const out = faces || first < all.length ? await writeFaces(doc, all.slice(0, first)) : doc;
      const bytes = await (protection ? encryptDocument(out, protection.security, protection) : savePdf(out));
      return { bytes, faces: all.length };
    },
  };
}
