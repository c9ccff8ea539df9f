import { trayNames } from '../calls/printing/printerSettings';
import { defaultPrinterName, printerNames } from '../calls/printing/spooler';
import type { Command } from '../command';

/**
 * In ms, from the start of this process, which the core ends after twice as much. Servers that are off take long to say so:
 * the printers that follow are listed without their trays, rather than none at all.
 */
const TIME_FOR_TRAYS = 60_000;

const run: Command = () => {
  const usual = defaultPrinterName();
  return printerNames().map(name => ({
    name,
    isDefault: name === usual,
    sources: performance.now() < TIME_FOR_TRAYS ? [...new Set(trayNames(name))].filter(tray => tray) : [],
  }));
};
export default run;
