import { readFile } from 'node:fs/promises';
import { readManifest } from '../../../printing/manifest';
import { outputFile } from '../calls/printing/outputFile';
import { askForPrinter } from '../calls/printing/printDialog';
import { printSheets } from '../calls/printing/printSheets';
import { defaultPrinterName, openPrinter, printerNames, standsStill } from '../calls/printing/spooler';
import type { Command } from '../command';

const run: Command = async ({ write }) => {
  const { env } = process;
  const sheets = readManifest(await readFile(env.OSTREL_PRINT_MANIFEST ?? '', 'utf8'));
  const name = env.OSTREL_PRINT_NAME ?? '';
  const proposed = [env.OSTREL_PRINTER ?? '', defaultPrinterName(), ...printerNames()].find(openPrinter);
  await write('@pret');
  const chosen = askForPrinter(proposed);
  if (!chosen) return { status: 'cancel' };
  const { printerName } = chosen;
  const printer = openPrinter(printerName);
  if (!printer) return { status: 'invalid' };
  const output = await outputFile(printer, name, write);
  if (output === undefined) return { status: 'cancel' };
  await write('@ferme');
  const status = await printSheets({ ...chosen, printer, name, sheets, output, write });
  return { status, printer: printerName, isWaiting: standsStill(printer) };
};
export default run;
