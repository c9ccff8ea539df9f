import type { DialogOutcome, DialogPrintJob, DirectPrintJob, Printer, PrintOutcome } from '../../bridge/printing';
import type { ShellWindow } from '../shell/shell';
import type { RunOptions, RunTool } from '../tools/runTool';
import { toolData, toolResult } from '../tools/toolAnswer';
import { ToolError, toolUserError } from '../tools/toolError';

/** In ms, for each sheet: long documents and slow printers take their time, and a driver that hangs would take all of it. */
const LONGEST_SHEET = 900_000;

/** In ms. Servers of printers may take long to answer; a driver that hangs never does. */
const LISTING_TIME = 120_000;

export async function listPrinters(runTool: RunTool) {
  try {
    return parsePrinters(toolData(await runTool('imprimantes', [], { timeout: LISTING_TIME })));
  } catch (error) {
    throw toolUserError(error);
  }
}

const parsePrinters = (data: unknown): Printer[] =>
  (Array.isArray(data) ? data : []).flatMap((entry: unknown) => {
    const { name, isDefault, sources }: { [Key in keyof Printer]?: unknown } = Object(entry);
    if (typeof name !== 'string') return [];
    return { name, isDefault: Boolean(isDefault), sources: Array.isArray(sources) ? sources.map(String) : [] };
  });

/**
 * Runs a command that may ask its user something above the window, which takes no input meanwhile. Whatever the user
 * named goes through the environment, where nothing reads it as a command.
 */
async function runAbove(
  runTool: RunTool,
  owner: ShellWindow | null,
  command: string,
  env: RunOptions['env'],
  onAsking = () => {},
) {
  let isBlocked = false;
  function block(blocked: boolean) {
    if (blocked !== isBlocked && owner?.alive) owner.setBlocked(blocked);
    isBlocked = blocked;
  }
  try {
    const onSignal = (signal: string) => {
      if (signal === 'pret') onAsking();
      if (signal === 'pret' || signal === 'ferme') block(signal === 'pret');
    };
    const ownerHandle = { OSTREL_OWNER: owner?.handle() ?? '' };
    return toolResult(
      await runTool(command, [], { silence: LONGEST_SHEET, env: { ...env, ...ownerHandle }, onSignal }),
    );
  } catch (error) {
    throw toolUserError(error);
  } finally {
    block(false);
  }
}

export async function printDirect(
  runTool: RunTool,
  job: DirectPrintJob,
  manifest: string,
  owner: ShellWindow | null,
): Promise<PrintOutcome> {
  const { status, isWaiting } = await runAbove(runTool, owner, 'imprimer', {
    OSTREL_PRINTER: job.printer,
    OSTREL_PRINT_NAME: job.documentName,
    OSTREL_PRINT_COPIES: String(job.copies),
    OSTREL_PRINT_DUPLEX: job.duplex,
    OSTREL_PRINT_MANIFEST: manifest,
    // To the printer, whatever the core's own environment says.
    OSTREL_PRINT_FILE: '',
  });
  if (status === 'ok') return isWaiting === true ? 'waiting' : 'ok';
  return status === 'cancel' ? status : 'invalid';
}

/** Shows the system's dialog. */
export async function printWithDialog(
  runTool: RunTool,
  job: DialogPrintJob,
  manifest: string,
  owner: ShellWindow | null,
): Promise<DialogOutcome> {
  const env = {
    OSTREL_PRINTER: job.printer,
    OSTREL_PRINT_NAME: job.documentName,
    OSTREL_PRINT_MANIFEST: manifest,
  };
  let hasAsked = false;
  try {
    return dialogOutcome(
      await runAbove(runTool, owner, 'imprimer-boite', env, () => {
        hasAsked = true;
      }),
    );
  } catch (error) {
    // No dialog came: the page has another way to print.
    if (!hasAsked) return { status: 'unavailable' };
    throw error;
  }
}

function dialogOutcome({ status, printer, isWaiting }: Record<string, unknown>): DialogOutcome {
  if (status === 'ok' && typeof printer === 'string')
    return { status: isWaiting === true ? 'waiting' : status, printer };
  if (status === 'cancel' || status === 'invalid') return { status };
  throw toolUserError(new ToolError('output', 'ostrel-outils imprimer-boite : réponse inattendue'));
}
