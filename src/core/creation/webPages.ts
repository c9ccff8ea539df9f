/** What a PDF is made of: an address, a file of the workstation, or a text without a place of its own, such as a mail. */
export type WebSource =
  | { kind: 'url'; url: string }
  | {
      kind: 'file';
      path: string;
      /** Nobody has chosen the page: it reaches no network, and of its folder only what it shows. */
      isUnseen?: boolean;
    }
  /** A long text goes as UTF-8: as such it crosses to the core without holding up the page. */
  | { kind: 'html'; html: string | Uint8Array };

/** Lengths are in millimetres. */
export interface WebPdfOptions {
  landscape?: boolean;
  margins?: number;
  marginTop?: number;
  marginBottom?: number;
  marginLeft?: number;
  marginRight?: number;
  /** Shrinks what is wider than the sheet. */
  fitWidth?: boolean;
  singlePage?: boolean;
  /** In per cent: what would be shrunk below it goes on a landscape sheet. */
  landscapeBelow?: number;
  /** Of links that are followed. */
  levels?: number;
  sameSite?: boolean;
  maxPages?: number;
}

export interface WebPdf {
  bytes: Uint8Array;
  /** Files in the folder of the page that it asks for, and doesn't get. */
  leftOut?: string[];
}

export interface WebSiteResult {
  pages: { title: string; url: string; bytes: Uint8Array }[];
  /** Before all pages that were found had been converted. */
  stopped: boolean;
}

/** For all that is converted without its dialog. */
export const WEB_DEFAULTS: WebPdfOptions = { landscape: false, margins: 15, fitWidth: true, singlePage: false };

/** What the dialog begins with. */
export const WEB_SHEET_DEFAULTS: WebPdfOptions = { landscape: false, margins: 10, fitWidth: true, singlePage: false };
