import { trayNames } from '../calls/printing/printerSettings';
import { defaultPrinterName, printerNames } from '../calls/printing/spooler';
import type { Command } from '../command';

const run: Command = () => {
  const usual = defaultPrinterName();
  return printerNames().map(name => ({
    name,
    isDefault: name === usual,
    sources: [...new Set(trayNames(name))].filter(tray => tray),
  }));
};
export default run;
