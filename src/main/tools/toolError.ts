import { french } from '../../core/i18n';
import { t } from '../i18n';

export type ToolFailure =
  /** The program file is missing. */
  | 'absent'
  /** The system did not create the process. */
  | 'launch'
  | 'timeout'
  /** The system has ended it: mostly a fault of a driver or another program that it has loaded. */
  | 'crash'
  /** The helper program ended without an answer that can be read. */
  | 'output';

/** The helper program gave no answer. The message is for the journal, `toolUserError` has the one for the user. */
export class ToolError extends Error {
  override readonly name = 'ToolError';
  readonly reason: ToolFailure;

  constructor(reason: ToolFailure, message: string) {
    super(message);
    this.reason = reason;
  }
}

/** Without the system's error as its cause: that one can repeat the arguments. */
export function toolLaunchError(command: string, { code, message }: { code?: string; message: string }) {
  const reason = code === 'ENOENT' ? 'absent' : 'launch';
  return new ToolError(reason, `ostrel-outils ${command} : lancement impossible (${code ?? message})`);
}

export const TOOL_FAILURES: Readonly<Record<ToolFailure, string>> = {
  absent: french(
    'Le programme d’aide d’Ostrel PDF (ostrel-outils) est introuvable : il a peut-être été supprimé par un antivirus. Réinstallez le logiciel.',
  ),
  launch: french(
    'Le programme d’aide d’Ostrel PDF (ostrel-outils) n’a pas pu démarrer : il est peut-être bloqué par un antivirus.',
  ),
  timeout: french('Le programme d’aide d’Ostrel PDF (ostrel-outils) n’a pas répondu à temps.'),
  crash: french(
    'Le programme d’aide d’Ostrel PDF (ostrel-outils) s’est arrêté brutalement, sans doute à cause d’un pilote ou d’un autre logiciel dont il s’est servi. Réessayez.',
  ),
  output: french('Le programme d’aide d’Ostrel PDF (ostrel-outils) a répondu de façon inattendue.'),
};

/** What to show of a failure in an action that the user started. */
export function toolUserError(error: unknown): Error {
  if (error instanceof ToolError) return new Error(t(TOOL_FAILURES[error.reason]), { cause: error });
  return error instanceof Error ? error : new Error(String(error));
}
