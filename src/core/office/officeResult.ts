/** One document as the office suite has converted it. */
export interface OfficeConversionResult {
  /** The name of the document, with ".pdf". */
  name: string;
  bytes: Uint8Array;
  /** The document's properties, by the names that they get in the PDF. Only when they were asked for. */
  properties?: Record<string, string>;
  /** The paragraphs in the styles that become bookmarks. Only when they were asked for. */
  paragraphs?: StyledParagraph[];
}

/** A document that was not converted. */
export interface OfficeFailure {
  name: string;
  /** A sentence for the user, which names it. */
  error: string;
}

export interface StyledParagraph {
  text: string;
  /** From 1 to 9. */
  level: number;
}
