import type { PDFDocument } from '../../pdf/pdflib';
import { drawingsOf } from './drawings';

/** `done` counts the pages before it. */
export type OnPage = (done: number, total: number) => void;

/** A document that is looked at, with all that was already found out about it. */
export interface Inspection {
  readonly doc: PDFDocument;
  /** As it is stored. A copy that is still to be written has none: it is written as it should be. */
  readonly file: Uint8Array | undefined;
  readonly isEncrypted: boolean;
  /** Is told of each page before what it draws is read, which takes longest. */
  readonly onPage: OnPage | undefined;
  /** Reads something once, however many rules ask for it. */
  once<Read>(read: (seen: Inspection) => Read): Read;
  /** Mends tell it that they have changed what pages draw, or the resources that they draw it with. */
  noteRedrawn(): void;
  /**
   * Reads the same document once it is mended. Its drawings, which take longest, are read again only if they have
   * changed.
   */
  again(): Inspection;
}

export function inspect(
  doc: PDFDocument,
  { file, isEncrypted = false, onPage }: { file?: Uint8Array; isEncrypted?: boolean; onPage?: OnPage } = {},
  known = new Map<unknown, unknown>(),
): Inspection {
  let isRedrawn = false;
  return {
    doc,
    file,
    isEncrypted,
    onPage,
    once<Read>(read: (seen: Inspection) => Read) {
      if (!known.has(read)) known.set(read, read(this));
      return known.get(read) as Read;
    },
    noteRedrawn() {
      isRedrawn = true;
    },
    again() {
      const drawings = isRedrawn ? undefined : known.get(drawingsOf);
      return inspect(doc, {}, new Map(drawings ? [[drawingsOf, drawings]] : []));
    },
  };
}
