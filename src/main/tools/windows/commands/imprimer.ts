import { readFile } from 'node:fs/promises';
import type { Duplex } from '../../../../bridge/printing';
import { readManifest } from '../../../printing/manifest';
import { outputFile } from '../calls/printing/outputFile';
import { usualSettings, withDuplex } from '../calls/printing/printerSettings';
import { printSheets } from '../calls/printing/printSheets';
import { openPrinter, standsStill } from '../calls/printing/spooler';
import type { Command } from '../command';

const run: Command = async ({ write }) => {
  const { env } = process;
  const printerName = env.OSTREL_PRINTER ?? '';
  const sheets = readManifest(await readFile(env.OSTREL_PRINT_MANIFEST ?? '', 'utf8'));
  const printer = openPrinter(printerName);
  if (!printer) return { status: 'invalid' };
  const name = env.OSTREL_PRINT_NAME ?? '';
  const output = env.OSTREL_PRINT_FILE || (await outputFile(printer, name, write));
  if (output === undefined) return { status: 'cancel' };
  const status = await printSheets({
    printer,
    printerName,
    name,
    settings: withDuplex(usualSettings(printer, printerName), env.OSTREL_PRINT_DUPLEX as Duplex),
    copies: Number(env.OSTREL_PRINT_COPIES),
    collate: true,
    sheets,
    output,
    write,
  });
  return { status, isWaiting: standsStill(printer) };
};
export default run;
