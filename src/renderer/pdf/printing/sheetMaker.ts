import type { PageRef } from '../../../core/document/pageRef';
import { showLayers } from '../../../core/layers/writeSourceLayers';
import { openPdf } from '../../../core/pdf/openPdf';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { savePdf } from '../../../core/pdf/savePdf';
import { asTheyAre } from '../../../core/printing/asTheyAre';
import { facesOfLayout } from '../../../core/printing/layoutForPrint';
import { type PrintedParts, preparePrint } from '../../../core/printing/preparePrint';
import type { PrintLayout } from '../../../core/printing/printLayout';
import type { Face, Sheet } from '../../../core/printing/sheet';
import { writeFaces } from '../../../core/printing/writeFaces';
import { encryptDocument } from '../../../core/protection/encryptDocument';
import type { DocumentSecurity } from '../../../core/protection/security';
import { type CompletePage, completePages, type PictureOf } from './completePages';

export interface PrintedFile {
  bytes: Uint8Array;
  password?: string | undefined;
  /** By layer key: whether it is shown, where that isn't what the file says. */
  layers?: ReadonlyMap<string, boolean> | undefined;
  /** By their places in the file, where they are blank: see `completePages`. */
  unread?: ReadonlyMap<number, PageRef>;
}

export interface SheetOrder extends PrintedParts {
  layout: PrintLayout;
  /** Only so many faces are written. */
  first?: number | undefined;
  /** For a file that the user keeps or hands out: what the sheets don't show is not in it. */
  isFile?: boolean | undefined;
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

/** Called before each face is written. */
export type OnFace = (done: number, total: number) => void;

export interface SheetMaker {
  make(order: SheetOrder): Promise<Sheets>;
}

/** Lays a document out as often as it is asked. */
export function createSheetMaker(
  { bytes, password, layers, unread }: PrintedFile,
  onFace: OnFace = () => {},
  pictureOf?: PictureOf,
): SheetMaker {
  let ready: { key: string; doc: Promise<PDFDocument>; complete: Promise<CompletePage> } | undefined;

  async function prepare(parts: PrintedParts) {
    const doc = await openPdf(bytes, password);
    if (layers) showLayers(doc, layers);
    await preparePrint(doc, parts);
    return doc;
  }

  return {
    async make({ layout, first = Number.POSITIVE_INFINITY, isFile, protection, ...parts }) {
      const key = JSON.stringify(parts);
      if (ready?.key !== key) {
        const doc = prepare(parts);
        ready = { key, doc, complete: doc.then(doc => completePages(doc, parts, unread, pictureOf)) };
      }
      const [doc, complete] = await Promise.all([ready.doc, ready.complete]);
      const faces = facesOfLayout(doc, layout);
      const all = faces ?? asTheyAre(doc.getPages());
      const wanted = all.slice(0, first);
      const told = wanted.map((face, done): Face => {
        const draw = (sheet: Sheet) => {
          // The few of a preview would look like the end of a print that waits behind it.
          if (wanted.length === all.length) onFace(done, wanted.length);
          face.draw(sheet);
        };
        return { ...face, draw };
      });
      const isWritten = faces || isFile || unread?.size || first < all.length;
      const out = isWritten ? await writeFaces(doc, told, complete) : doc;
      const written = await (protection ? encryptDocument(out, protection.security, protection) : savePdf(out));
      return { bytes: written, faces: all.length };
    },
  };
}
