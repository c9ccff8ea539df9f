import { flag, given, request } from './member';

/** As the system tells it; `healthy` is false for a printer that must be repaired. */
export interface PrinterState {
  installed: boolean;
  healthy: boolean;
  driver: boolean;
  /** The folder into which it prints. */
  spool: string;
  /** Why this computer can't have it now, and what the user can do: a sentence, or nothing. */
  obstacle: string;
}

export type PrinterAction = 'install' | 'uninstall';
export interface PrinterChangeResult {
  ok: boolean;
  message: string;
}

/** The printer « Ostrel PDF », by which any program makes a PDF. */
export const virtualPrinterMembers = {
  /** Null when the system does not say. */
  printerState: request().answers<PrinterState | null>(),
  changePrinter: request(given<PrinterAction>()).answers<PrinterChangeResult>(),
  /** Whether the program stays ready without a window. */
  printerResident: request().answers<boolean>(),
  setPrinterResident: request(flag).answers<void>(),
  openPrintProfiles: request().answers<void>(),
};
