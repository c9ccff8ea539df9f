import type { PDFContext, PDFRef } from './pdflib';
import type { PackedText } from './streams/packedText';

/** An object as every file has it, but for the numbers that its references get. */
export interface LentObject {
  /** One more than the references that stand between them. */
  texts: readonly string[];
  refs: readonly PDFRef[];
  /** `texts`, packed when they are first needed so. */
  packed?: readonly (string | PackedText)[];
  /** Of a stream. */
  data?: Uint8Array;
}

interface Borrower {
  borrow(ref: PDFRef): boolean;
  peek(ref: PDFRef): LentObject | undefined;
}

/** Documents that borrow objects of the file from which they are made: `borrowingContext`. */
export const borrowers = new WeakMap<PDFContext, Borrower>();

/** Whether the document has it from now on, under the same number: a font that the file lends. */
export const borrow = (context: PDFContext, ref: PDFRef) => !!borrowers.get(context)?.borrow(ref);

/** A lent object that nobody has asked for yet. */
export const lentAt = (context: PDFContext, ref: PDFRef) => borrowers.get(context)?.peek(ref);
