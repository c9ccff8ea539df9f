import { noteAction, noteActionStart, type Outcome } from '../activityNotes';
import { t } from '../i18n';
import { describeLoadError } from '../pdf/opening/describeLoadError';
import { type Progress, type RunningAction, status } from '../state/frame/status';
import type { ActionManner, ActionWindow, AppWindow } from './appWindow';

/** What a step throws once the user has cancelled. */
export class CancelledError extends Error {
  override readonly name = 'CancelledError';

  constructor() {
    super(t('annulé'));
  }
}

export const failureText = (label: string, error: unknown) =>
  t('Erreur ({label}) : {error}', { label, error: describeLoadError(error) });

/** What the status bar says of an action that the user has ended. */
export const cancelledText = (label: string) => t('Annulé ({label}).', { label });

/** From its first step on, in which a quick action is not shown. */
const QUICK_MS = 1000;

/**
 * Each running action stops at its next step, or at once where it heeds its signal. An action that does neither goes
 * on, and later ones are not concerned. Nor are quick ones, as long as the user does not see that they take long.
 */
export function cancelActions(app: AppWindow, { sparesSaves = false } = {}) {
  for (const { ending, isShown, isSave } of app.get(status).running)
    if (isShown && !(sparesSaves && isSave)) ending.abort(new CancelledError());
}

/**
 * The user counts on the file that this action writes from now on: Escape, which he may mean for a text or a tool, no longer
 * ends it, but the button beside its progress does.
 */
export function holdAsSave(app: ActionWindow) {
  const own = app.get(status).running.find(({ ending }) => ending.signal === app.signal);
  if (own) own.isSave = true;
}

/** The `run` of a window; with `outer`, that of the window which this action was given. */
export async function runAction(
  app: AppWindow,
  label: string,
  action: (app: ActionWindow) => Promise<unknown>,
  { isQuick, isBrief }: ActionManner = {},
  outer?: RunningAction,
): Promise<boolean> {
  // A window may be kept beyond its action, as by a prompt whose answer starts the flow again.
  const withinOuter = () => !!outer && app.get(status).running.includes(outer);
  const isPartOfQuick = withinOuter() && !outer?.isShown;
  const own: RunningAction = {
    label,
    ending: new AbortController(),
    isShown: !isQuick && !isPartOfQuick,
    isBrief: isQuick || isBrief || (withinOuter() && !!outer?.isBrief),
    isSave: withinOuter() && !!outer?.isSave,
  };
  const { signal } = own.ending;
  if (withinOuter() && outer?.ending.signal.aborted) own.ending.abort(outer.ending.signal.reason);
  const startedAt = performance.now();
  const note = (outcome: Outcome) => noteAction(label, performance.now() - startedAt, outcome);

  const { running } = app.get(status);
  // What was said before it would come back at its end.
  app.set(status, { running: [...running, own], ...(running.length === 0 && { message: '' }) });
  noteActionStart(label);
  try {
    await action({
      ...app,
      run: (innerLabel, inner, manner) => runAction(app, innerLabel, inner, manner, own),
      signal,
      track: stepLabel => (done, total) => step(app, own, { label: stepLabel, done, total }),
    });
    note({ ok: true });
    return true;
  } catch (error) {
    const cancelled = error instanceof CancelledError;
    note(cancelled ? { cancelled } : { error: describeLoadError(error) });
    if (withinOuter()) throw error;
    const message = cancelled ? cancelledText(label) : failureText(label, error);
    app.set(status, { message, unseen: [...app.get(status).unseen, message] });
    return false;
  } finally {
    end(app, own);
  }
}

function step(app: AppWindow, action: RunningAction, progress: Progress) {
  action.ending.signal.throwIfAborted();
  if (!app.get(status).running.includes(action)) return;
  action.progress = progress;
  if (action.isShown) return app.set(status, { progress });
  action.clock ??= setTimeout(() => {
    action.isShown = true;
    app.set(status, { progress: action.progress ?? null });
  }, QUICK_MS);
}

function end(app: AppWindow, action: RunningAction) {
  clearTimeout(action.clock);
  const { message, stays, unseen, running: before } = app.get(status);
  const running = before.filter(other => other !== action);
  const last = running.at(-1);
  if (last) {
    // The core knows of one action a page.
    noteActionStart(last.label);
    app.set(status, {
      running,
      progress: running.findLast(other => other.isShown && other.progress)?.progress ?? null,
    });
  } else {
    const messages = [...new Set([...unseen, message])].filter(Boolean);
    app.set(status, {
      running,
      progress: null,
      message: messages.join(' — '),
      unseen: [],
      stays: stays || unseen.length > 0,
    });
  }
}
