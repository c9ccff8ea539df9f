import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive, until } from '../../window/slices';
import { documentState, pageCounts } from '../document/document';
import { selection } from '../selection';

export interface Progress {
  /** Of the steps, which are counted after it; or a sentence that counts in its own words. */
  label: string | ((done: number, total: number) => string);
  done: number;
  total: number;
}

/** The runner's own record of an action. */
export interface RunningAction {
  readonly label: string;
  /** Aborted by the user's cancel. */
  readonly ending: AbortController;
  /** False for a quick one that has not taken long yet: it shows no progress, and a cancel leaves it alone. */
  isShown: boolean;
  /** What is asked for meanwhile is not refused: it follows, or is done beside it. */
  readonly isBrief: boolean;
  /** It writes a file that the user has asked for: Escape leaves it alone. */
  isSave: boolean;
  progress?: Progress;
  /** Until a quick one is shown. */
  clock?: ReturnType<typeof setTimeout>;
}

/** All but the messages is set by the runner alone. */
export const status = defineSlice({
  message: '',
  /** The message is one that the user must not miss. */
  stays: false,
  /** The last message that told what to do with the tool in hand. */
  hint: '',
  /** In the order of their start. */
  running: [] as readonly RunningAction[],
  /** The last step that was reported. */
  progress: null as Progress | null,
  /** Failures while the window is still busy. The success of another action must not hide them. */
  unseen: [] as readonly string[],
});

/**
 * One sentence for the status bar: it goes once it has been read, and as soon as the document changes. While an action
 * runs it waits for its end.
 */
export const setStatus = (app: Pick<AppWindow, 'set'>, message: string) => app.set(status, { message, stays: false });

/** What to do with the tool in hand: it goes with the tool. */
export const setHint = (app: Pick<AppWindow, 'set'>, hint: string) =>
  app.set(status, { message: hint, hint, stays: false });

/** For what went wrong, or must be known before one goes on: it stays until the user does something else. */
export const setNotice = (app: Pick<AppWindow, 'set'>, message: string) => app.set(status, { message, stays: true });

export const busy = derive(
  ({ get }) => [get(status).running],
  running => running.length > 0,
);

/** Something runs that is no save and no check: most of what is asked for meanwhile is refused, and grey. */
export const blocked = derive(
  ({ get }) => [get(status).running],
  running => running.some(({ isBrief }) => !isBrief),
);

const turn = defineSlice({ isTaken: false });

/** Waits for the end of a save or a check. Answers whether it is the caller's turn: a double click gets one. */
export async function untilFree(app: AppWindow) {
  if (!app.get(busy)) return true;
  if (app.get(turn).isTaken) return false;
  app.set(turn, { isTaken: true });
  while (app.get(busy) && !app.get(blocked)) await until(app, busy, isBusy => !isBusy);
  app.set(turn, { isTaken: false });
  return !app.get(busy);
}

/** What the status bar says. */
export const statusLine = derive(
  ({ get }) => [get(busy), get(status).progress, get(status).message, get(documentState).arriving],
  (busy, progress, message, arriving) => {
    if (!progress && arriving) return t('Lecture de la suite du document…');
    if (!progress) return busy ? t('Traitement en cours…') : message;
    const { label, done, total } = progress;
    if (typeof label === 'function') return label(done, total);
    return t('{label} : {n}/{total}…', { label, n: Math.min(done + 1, total), total });
  },
);

export const statusDetail = derive(
  ({ get }) => [get(selection).pages.size, get(pageCounts)],
  (size, { commentCount, redactedPages }) =>
    [
      size && t('{size} page(s) sélectionnée(s)', { size }),
      commentCount && t('{commentCount} commentaire(s)', { commentCount }),
      redactedPages && t('{redactedPages} page(s) à caviarder', { redactedPages }),
    ]
      .filter(Boolean)
      .join(' · '),
);
