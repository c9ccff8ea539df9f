import { describeError } from '../../shared/describeError';
import { t } from '../i18n';
import type { Shell, View } from '../shell/shell';
import { flushJournal, masked, note } from './journal';
import type { JournalLevel } from './journalLine';
import { createLimiter } from './limiter';

export interface ErrorLogEntry {
  /** An error when absent. */
  level?: JournalLevel;
  /** Where it happened. */
  source: string;
  message: string;
  detail?: string | undefined;
  /** Worth a report although it is no error. */
  report?: boolean;
}

export function logError({ level = 'ERREUR', source, message, detail }: ErrorLogEntry) {
  note(level, source, message, detail);
}

/**
 * Takes the errors that nothing in the core has caught: they are noted and shown, and the core goes on.
 * Called first of all at start-up.
 */
export function registerErrorLog(core: Pick<NodeJS.Process, 'on'> = process) {
  const mayNote = createLimiter(30, 60_000);
  // The terminal that started the program may be gone: writing to it is then no failure of the core.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

  // Asynchronous, because an error thrown by this very listener would end the process.
  core.on('uncaughtException', async error => {
    if (mayNote('principal')) logError({ source: t('processus principal'), ...describeError(error) });
    await mainProcessFailed(error);
  });
  core.on('unhandledRejection', reason => {
    const { message, detail } = describeError(reason);
    if (mayNote('promesse')) logError({ source: t('processus principal (promesse)'), message, detail });
    print(message, detail);
  });
}

let dialogs: Shell['dialogs'] | undefined;
let showing = false;

/** Shows a failure of the core on the error output and, once there is a desktop, in a box. */
export async function mainProcessFailed(error: unknown) {
  // What fails while a failure is shown is only noted, or boxes could follow each other without end.
  if (showing) return;
  showing = true;
  try {
    flushJournal();
    const { message, detail } = describeError(error);
    const title = t('Ostrel PDF a rencontré un problème');
    const hint = t('Le détail est noté dans le journal du logiciel (Aide › Journal et rapport).');
    print(title, message, detail, hint);
    await dialogs?.message(null, { kind: 'error', title, message, detail: hint, buttons: [t('Fermer')] });
  } catch {
    // The journal has it.
  } finally {
    showing = false;
  }
}

const print = (...lines: (string | undefined)[]) => console.error(masked(lines.filter(Boolean).join('\n')));

/** From now on a failure of the core is shown in a box of this shell, and the ends of its own processes are noted. */
export function watchShell(shell: Pick<Shell, 'dialogs' | 'onPageGone' | 'onGraphicsGone'>) {
  dialogs = shell.dialogs;
  shell.onPageGone((view, reason, code) => {
    if (reason === 'clean-exit' || expectedExits.delete(view.id)) return;
    const message = t('Processus d’affichage arrêté : {reason} (code {code})', { reason, code });
    logError({ source: t('affichage'), message, detail: view.address });
  });
  shell.onGraphicsGone(clean => {
    if (!clean) logError({ source: t('carte graphique'), message: t('Processus arrêté de façon inattendue') });
  });
}

const expectedExits = new Set<View['id']>();

/** The core will now end the process of this page: that is no error. */
export const expectRendererExit = (page: View['id']) => void expectedExits.add(page);
