import type { DialogOutcome, DialogPrintJob, DirectPrintJob, Printer } from '../../bridge/printing';
import type { ShellWindow } from '../shell/shell';
import type { RunOptions, RunTool } from '../tools/runTool';
import { type ToolAnswer, toolData, toolResult } from '../tools/toolAnswer';
import { ToolError, toolUserError } from '../tools/toolError';

/** The user, his printer and long documents take all the time they need. */
const NO_LIMIT = { timeout: 0 };

const runPrint = async (runTool: RunTool, command: string, env: RunOptions['env'] = {}) => {
  try {
    return await runTool(command, [], { ...NO_LIMIT, env });
  } catch (error) {
    throw toolUserError(error);
  }
};

export const listPrinters = async (runTool: RunTool) => parsePrinters(toolData(await runPrint(runTool, 'imprimantes')));

const parsePrinters = (data: unknown): Printer[] =>
  (Array.isArray(data) ? data : []).flatMap((entry: unknown) => {
    const { name, isDefault, sources }: { [Key in keyof Printer]?: unknown } = Object(entry);
    if (typeof name !== 'string') return [];
    return { name, isDefault: Boolean(isDefault), sources: Array.isArray(sources) ? sources.map(String) : [] };
  });

/** Whatever the user named goes through the environment, where nothing reads it as a command. */
export async function printDirect(runTool: RunTool, job: DirectPrintJob, manifest: string) {
  const answer = await runPrint(runTool, 'imprimer', {
    OSTREL_PRINTER: job.printer,
    OSTREL_PRINT_NAME: job.documentName,
    OSTREL_PRINT_COPIES: String(job.copies),
    OSTREL_PRINT_DUPLEX: job.duplex,
    OSTREL_PRINT_MANIFEST: manifest,
    // To the printer, whatever the core's own environment says.
    OSTREL_PRINT_FILE: '',
  });
  return toolResult(answer).status === 'ok' ? 'ok' : 'invalid';
}

/** Shows the system's dialog above the window, which takes no input meanwhile. */
export async function printWithDialog(
  runTool: RunTool,
  job: DialogPrintJob,
  manifest: string,
  owner: ShellWindow | null,
): Promise<DialogOutcome> {
  let ready = false;
  try {
    const answer = await runTool('imprimer-boite', [], {
      ...NO_LIMIT,
      env: {
        OSTREL_PRINTER: job.printer,
        OSTREL_PRINT_NAME: job.documentName,
        OSTREL_PRINT_MANIFEST: manifest,
        OSTREL_OWNER: owner?.handle() ?? '',
      },
      onSignal(signal) {
        if (signal !== 'pret') return;
        ready = true;
        if (owner?.alive) owner.setBlocked(true);
      },
    });
    return dialogOutcome(answer);
  } catch (error) {
    // No dialog came: the page has another way to print.
    if (error instanceof ToolError && !ready) return { status: 'unavailable' };
    throw toolUserError(error);
  } finally {
    if (owner?.alive) owner.setBlocked(false);
  }
}

function dialogOutcome(answer: ToolAnswer): DialogOutcome {
  const { status, printer } = toolResult(answer);
  if (status === 'ok' && typeof printer === 'string') return { status, printer };
  if (status === 'cancel' || status === 'invalid') return { status };
  throw toolUserError(new ToolError('output', 'ostrel-outils imprimer-boite : réponse inattendue'));
}
