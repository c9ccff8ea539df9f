import type { PrinterChangeResult, PrinterState } from '../../../bridge/virtualPrinter';
import { t } from '../../i18n';
import type { RunTool } from '../../tools/runTool';
import type { SpoolJob } from '../spool/spoolWatcher';

interface Needs {
  /** Only there is the printer installed and asked by the helper program. */
  isWindows: boolean;
  runTool: RunTool;
}

export type PrinterControl = ReturnType<typeof createPrinterControl>;

/** What the helper program does with the printer of Windows and its queue. */
export function createPrinterControl({ isWindows }: Needs) {
  return {
    /** Null when Windows doesn't say. */
    printerState: async (): Promise<PrinterState | null> => null,
    /** Installs, repairs or removes it. `owner` is the handle of the window above which Windows asks for the permission. */
    changePrinter: async (_action: unknown, _owner: string | null): Promise<PrinterChangeResult> => ({
      ok: false,
      message: t('L’imprimante n’existe que sous Windows.'),
    }),
    /** Undefined when the queue can't be read. Elsewhere than on Windows nobody else prints into the folder. */
    readPrintJobs: async (): Promise<SpoolJob[] | undefined> => (isWindows ? undefined : []),
    removePrintJobs: async (_ids: readonly number[]) => {},
  };
}
