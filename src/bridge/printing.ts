import { clamp } from '../shared/clamp';
import { type Argument, flag, message, request, text } from './member';

/** A printer of the workstation. */
export interface Printer {
  name: string;
  isDefault: boolean;
  /** The names of its paper trays, as far as its driver tells them. */
  sources: string[];
}

/** A sheet as it comes out of the printer. */
export interface SheetPicture {
  /** A PNG or JPEG file. */
  bytes: Uint8Array;
  jpeg: boolean;
  /** Of the paper, in inches. */
  width: number;
  height: number;
  /** The tray that it comes from; empty where the printer chooses. */
  source: string;
}

/** The core looks itself whether they are bytes. */
export type ReceivedSheet = Omit<SheetPicture, 'bytes'> & { bytes: unknown };

export type Duplex = 'none' | 'long' | 'short';

export interface DialogPrintJob {
  /** The one that the dialog proposes. */
  printer: string;
  documentName: string;
}
export interface DirectPrintJob extends DialogPrintJob {
  copies: number;
  /** The edge along which two-sided sheets are bound. */
  duplex: Duplex;
}

/**
 * `waiting`: the printer has the sheets, but stands still. `invalid`: it is not there. One that makes files asks for a
 * name, and its user may cancel.
 */
export type PrintOutcome = 'ok' | 'waiting' | 'cancel' | 'invalid';

export type DialogOutcome =
  | { status: 'ok' | 'waiting'; printer: string }
  /** `unavailable`: no dialog was shown. */
  | { status: 'cancel' | 'invalid' | 'unavailable' };

const A4 = { width: 8.27, height: 11.69 };
export const MOST_COPIES = 999;

const sheet: Argument<SheetPicture, ReceivedSheet> = value => {
  const { bytes, jpeg, width, height, source }: Partial<SheetPicture> = Object(value);
  return {
    bytes,
    jpeg: flag(jpeg),
    width: Number(width) || A4.width,
    height: Number(height) || A4.height,
    source: text()(source),
  };
};

const dialogJob: Argument<DialogPrintJob> = value => {
  const { printer, documentName }: Partial<DialogPrintJob> = Object(value);
  return { printer: text()(printer), documentName: text()(documentName) || 'Document' };
};

const directJob: Argument<DirectPrintJob> = value => {
  const { copies, duplex }: Partial<DirectPrintJob> = Object(value);
  return {
    ...dialogJob(value),
    copies: clamp(Math.round(Number(copies)) || 1, 1, MOST_COPIES),
    duplex: duplex === 'long' || duplex === 'short' ? duplex : 'none',
  };
};

export const printingMembers = {
  /** The printers to which sheets can be sent without the system's dialog. */
  directPrinters: request().answers<Printer[]>(),
  /** → token. The sheets of a print cross one by one, each once the core has written the one before. */
  beginSheets: request().answers<string>(),
  /** token, the next sheet */
  addSheet: request(text(), sheet).answers<void>(),
  /** token of sheets that will not be printed */
  dropSheets: message(text()),
  /** job, token of its sheets → whether the printer has taken them */
  directPrint: request(directJob, text()).answers<PrintOutcome>(),
  /** Prints through the system's dialog. */
  directPrintDialog: request(dialogJob, text()).answers<DialogOutcome>(),
};
