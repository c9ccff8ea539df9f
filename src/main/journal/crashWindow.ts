import type { CrashCause, journalMembers } from '../../bridge/journal';
import { type OwnWindow, openOwnWindow } from '../shell/ownWindow';
import { type PageHandlers, tellPage } from '../shell/serve';
import type { Shell, ShellWindow } from '../shell/shell';
import { note } from './journal';

/** A user who has closed it is left alone for so long. */
const PAUSE_MS = 60_000;
const AFTER_READY_MS = 800;

export const crashCause = (kind: CrashCause['kind'], detail: string): CrashCause => ({
  kind,
  at: new Date().toISOString(),
  detail: detail.slice(0, 4000),
});

export type CrashWindow = ReturnType<typeof createCrashWindow>;

/** Tells the user that something has failed, and offers the report. It must never make things worse. */
export function createCrashWindow(shell: Shell) {
  let open: OwnWindow | undefined;
  let shown: CrashCause | undefined;
  let last: CrashCause | undefined;
  let closedAt = -Infinity;
  /** The window itself has failed, or the program is ending. */
  let silent = false;

  function recordCrash(cause: CrashCause) {
    last = cause;
  }

  function notifyCrash(cause: CrashCause, parent: ShellWindow | null = null) {
    recordCrash(cause);
    if (silent || (!open && Date.now() - closedAt < PAUSE_MS)) return;
    shown = cause;
    if (open) return tellPage(open.view, 'onCrashInfoChanged');
    note('INFO', 'plantage', `fenêtre de plantage affichée (${cause.kind})`);
    open = openOwnWindow(shell, {
      page: 'plantage',
      size: { width: 620, height: 480 },
      owner: parent?.alive ? parent : null,
      isQuiet: true,
    });
    open.onFailed(reason => {
      silent = true;
      note(
        'ERREUR',
        'plantage',
        `fenêtre de plantage arrêtée : ${reason} ; elle ne sera plus montrée pendant cette session`,
      );
    });
    open.window.onClosed(() => {
      open = undefined;
      closedAt = Date.now();
    });
  }

  const handlers: PageHandlers<typeof journalMembers> = {
    crashInfo: () => shown ?? last ?? null,
    closeCrashWindow: () => open?.close(),
  };

  return {
    handlers,
    recordCrash,
    notifyCrash,
    /** What the user has lost comes before the question for a report: it follows a moment later. */
    notifyWhenReady(cause: CrashCause, window: ShellWindow, ready: Promise<unknown>) {
      recordCrash(cause);
      void ready.then(() => setTimeout(notifyCrash, AFTER_READY_MS, cause, window));
    },
    lastCrash: () => last,
    stop() {
      silent = true;
    },
  };
}
