import { describeError } from '../../shared/describeError';
import { Signal } from '../../shared/signal';
import { inFrench, t } from '../i18n';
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

const reportable = new Signal<[ErrorLogEntry]>();
const coreFailed = new Signal<[detail: string]>();

/** Errors, and what is worth a report all the same. */
export const onReportable = reportable.on;
/** Hears of errors that nothing in the core has caught. */
export const onCoreFailed = coreFailed.on;

/** Writes an error into the log, and never fails. */
export function logError(given: ErrorLogEntry) {
  const entry = { ...given, source: inFrench(given.source), message: inFrench(given.message) };
  const { level = 'ERREUR', source, message, detail, report } = entry;
  note(level, source, message, detail);
  try {
    if (level === 'ERREUR' || report) reportable.emit(entry);
  } catch {
    // The journal has it.
  }
}

/**
 * Takes the errors that nothing in the core has caught: they are noted and shown, and the core goes on.
 * Called first of all at start-up.
 */
export function registerErrorLog(core: Pick<NodeJS.Process, 'on'> = process) {
  const mayNote = createLimiter(30, 60_000);
  // The terminal that started the program may be gone: writing to it is then no failure of the core.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

  core.on('uncaughtException', error => {
    if (mayNote('principal')) logError({ source: t('processus principal'), ...describeError(error) });
    mainProcessFailed(error);
  });
  core.on('unhandledRejection', reason => {
    const { message, detail } = describeError(reason);
    if (mayNote('promesse')) logError({ source: t('processus principal (promesse)'), message, detail });
    print(message, detail);
  });
}

/** Shows a failure of the core on the error output and, once there is a desktop, in the crash window. */
function mainProcessFailed(error: unknown) {
  try {
    flushJournal();
    const { message, detail } = describeError(error);
    const hint = t('Le détail est noté dans le journal du logiciel (Aide › Journal et rapport).');
    print(t('Ostrel PDF a rencontré un problème'), message, detail, hint);
    coreFailed.emit([message, detail].filter(Boolean).join('\n'));
  } catch {
    // An error thrown here would end the process.
  }
}

const print = (...lines: (string | undefined)[]) => console.error(masked(lines.filter(Boolean).join('\n')));

/** From now on the ends of the shell's own processes are noted. */
export function watchShell(shell: Pick<Shell, 'onPageGone' | 'onGraphicsGone'>) {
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
