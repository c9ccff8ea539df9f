import type { Desktop } from '../../bridge/contract';
import type { DialogPrintJob, DirectPrintJob, SheetPicture } from '../../bridge/printing';

/** A sheet is asked for once the one before has gone to the core's disk, so a long print never stands in memory. */
export type SheetPictures = AsyncIterable<SheetPicture>;

export function directPrintServices(desktop: Desktop) {
  async function send(sheets: SheetPictures) {
    const token = await desktop.beginSheets();
    try {
      for await (const sheet of sheets) await desktop.addSheet(token, sheet);
      return token;
    } catch (error) {
      desktop.dropSheets(token);
      throw error;
    }
  }

  return {
    printers: desktop.directPrinters,
    /** Fails with a sentence for the user; "invalid" when the printer can't be used. */
    print: async (job: DirectPrintJob, sheets: SheetPictures) => desktop.directPrint(job, await send(sheets)),
    /** Prints through the system's dialog, where the user chooses all but the sheets. */
    printWithDialog: async (job: DialogPrintJob, sheets: SheetPictures) =>
      desktop.directPrintDialog(job, await send(sheets)),
  };
}
