import { given, request } from './member';

export const printingMembers = {
  /** → printers of the workstation */
  directPrinters: request().answers<unknown>(),
  /** job, page images → print result */
  directPrint: request(given(), given()).answers<unknown>(),
  /** job, page images → print result */
  directPrintDialog: request(given(), given()).answers<unknown>(),
  /** → state of the virtual printer */
  printerState: request().answers<unknown>(),
  /** action → result of the change */
  changePrinter: request(given()).answers<unknown>(),
  /** → flag */
  printerResident: request().answers<unknown>(),
  /** on → nothing */
  setPrinterResident: request(given()).answers<void>(),
  /** job id → job (name, pages) or null */
  printJob: request(given()).answers<unknown>(),
  /** → profiles and default profile id */
  printSettings: request().answers<unknown>(),
  /** stored profiles → nothing */
  savePrintProfiles: request(given()).answers<void>(),
  /** job id, profile → ok flag, message, notes */
  runPrintJob: request(given(), given()).answers<unknown>(),
  /** job id → nothing */
  openPrintRaw: request(given()).answers<void>(),
  /** → nothing */
  openPrintProfiles: request().answers<void>(),
};
