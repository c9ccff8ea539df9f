import type { PortfolioLayout } from '../attachments/portfolio';
import type { Attachment } from '../document/attachment';

/** One file of an envelope. */
export interface Piece extends Pick<Attachment, 'name' | 'mimeType' | 'folder' | 'values'> {
  bytes: Uint8Array;
  /** A PDF that has a password of its own besides. */
  ownPassword?: boolean;
}

export interface EnvelopeRequest {
  title: string;
  sender: string;
  /** For the cover. */
  message: string;
  files: readonly Piece[];
  /** What the chosen template asks for. */
  fields?: readonly { label: string; value: string }[];
  /** Of the cover; now when absent. */
  date?: Date;
}

/** How a cover looks that is made here. */
export interface EnvelopeLook {
  /** Of its band: "#0d182c". */
  color: string;
  /** In place of the band, over the whole page. */
  background?: { kind: 'pdf' | 'png' | 'jpg'; bytes: Uint8Array };
  /** Where the text begins on a background, from the top: 0.3 is a third of the page. */
  textTop?: number;
}

export interface EnvelopeOptions {
  kind: 'envelope' | 'portfolio';
  look?: EnvelopeLook;
  /** "firstFile": the first page of the first PDF. For portfolios. */
  cover?: 'generated' | 'firstFile';
  layout?: PortfolioLayout;
}

/** How the receiver opens it. */
export type Opening = 'password' | 'certificate' | 'none';
