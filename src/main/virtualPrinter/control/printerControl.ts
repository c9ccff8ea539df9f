import type { PrinterChangeResult, PrinterState } from '../../../bridge/virtualPrinter';
import { t } from '../../i18n';
import type { RunTool } from '../../tools/runTool';
import { ToolError, toolUserError } from '../../tools/toolError';
import type { SpoolJob } from '../spool/printOwners';
import { changeMessage, elevationFromTool } from './changeMessage';
import { parseJobs, parsePrinterState } from './printerAnswers';

/** As Windows knows it. */
const PRINTER_NAME = 'Ostrel PDF';

const STATE_TIMEOUT = 20_000;
/** The user has to answer the system's question for the rights of an administrator. */
const CHANGE_TIMEOUT = 300_000;

interface Needs {
  /** The helper program knows the printer. */
  isAsked: boolean;
  /** The folder into which another printer of the system prints, where nobody can be asked. */
  spool: string | undefined;
  runTool: RunTool;
}

/** What the helper program does with the printer of Windows and its queue. */
export function createPrinterControl({ isAsked, spool, runTool }: Needs) {
  const ask = (command: string, args: string[] = []) => runTool(command, args, { timeout: STATE_TIMEOUT });

  return {
    /** Null when Windows doesn't say. */
    async printerState(): Promise<PrinterState | null> {
      if (!isAsked) return spool ? { installed: true, healthy: true, driver: true, spool, obstacle: '' } : null;
      const answer = await ask('imprimante-etat').catch(() => null);
      return answer?.code === 0 ? parsePrinterState(answer.stdout) : null;
    },

    /** Installs, repairs or removes it. `owner` is the handle of the window above which Windows asks for the permission. */
    async changePrinter(action: unknown, owner: string | null): Promise<PrinterChangeResult> {
      if (!isAsked) return { ok: false, message: t('L’imprimante n’existe que sous Windows.') };
      if (action !== 'install' && action !== 'uninstall') throw new Error('Action inconnue.');
      try {
        const answer = await runTool('imprimante-changer', ['--action', action], {
          timeout: CHANGE_TIMEOUT,
          ...(owner && { env: { OSTREL_OWNER: owner } }),
        });
        return changeMessage(action, elevationFromTool(answer));
      } catch (error) {
        const isLate = error instanceof ToolError && error.reason === 'timeout';
        throw isLate ? new Error(t('Windows ne répond pas.'), { cause: error }) : toolUserError(error);
      }
    },

    /** Undefined when the queue can't be read. Where nobody can be asked, nobody else prints into the folder. */
    async readPrintJobs(): Promise<SpoolJob[] | undefined> {
      if (!isAsked) return [];
      const answer = await ask('travaux-liste', ['--imprimante', PRINTER_NAME]).catch(() => undefined);
      return answer?.code === 0 ? parseJobs(answer.stdout) : undefined;
    },

    async removePrintJobs(ids: readonly number[]) {
      if (!isAsked || !ids.length) return;
      await ask('travaux-retirer', ['--imprimante', PRINTER_NAME, '--ids', ids.map(Math.trunc).join(',')]);
    },
  };
}
