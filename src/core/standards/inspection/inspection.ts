import type { PDFDocument } from '../../pdf/pdflib';

/** A document that is looked at, with all that was already found out about it. */
export interface Inspection {
  readonly doc: PDFDocument;
  /** As it is stored. A copy that is still to be written has none: it is written as it should be. */
  readonly file: Uint8Array | undefined;
  readonly isEncrypted: boolean;
  /** Reads something once, however many rules ask for it. */
  once<Read>(read: (seen: Inspection) => Read): Read;
}

export function inspect(
  doc: PDFDocument,
  { file, isEncrypted = false }: { file?: Uint8Array; isEncrypted?: boolean } = {},
): Inspection {
  const known = new Map<unknown, unknown>();
  return {
    doc,
    file,
    isEncrypted,
    once<Read>(read: (seen: Inspection) => Read) {
      if (!known.has(read)) known.set(read, read(this));
      return known.get(read) as Read;
    },
  };
}
