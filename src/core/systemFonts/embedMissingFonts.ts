import type { PDFDocument } from '../pdf/pdflib';

export interface EmbeddedFont {
  /** As the document calls it. */
  original: string;
  /** That of the computer which took its place. */
  family: string;
}

/** Gives the fonts that an opened document only names the programs of those that this computer has. */
export async function embedMissingFonts(
  _doc: PDFDocument,
  _accepts?: (name: string) => boolean,
): Promise<{ embedded: EmbeddedFont[] }> {
  throw new Error('not there yet');
}
