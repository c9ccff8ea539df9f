import type { workstationMembers } from '../../bridge/workstation';
import { VERSION } from '../../shared/version';
import { t } from '../i18n';
import { type OwnWindow, openOwnWindow } from '../shell/ownWindow';
import type { PageHandlers } from '../shell/serve';
import type { Shell } from '../shell/shell';
import type { StartupPrefsFile } from '../startupPrefs';

export interface StartupStep {
  label: string;
  /** Its share of the bar. */
  weight: number;
  /** A failure is an end too. */
  done: Promise<unknown>;
}

/** A step that is blocked does not keep the window away. */
export const MAX_WAIT_MS = 15_000;
/** A quick launch does not just flash the splash. */
export const MIN_SHOWN_MS = 1600;
export const FULL_BAR_MS = 400;

export const splashEnabled = (prefs: StartupPrefsFile) => prefs.read().ecran !== false;

export const splashHandlers = (prefs: StartupPrefsFile): PageHandlers<typeof workstationMembers> => ({
  splashEnabled: () => splashEnabled(prefs),
  setSplashEnabled: (_caller, on) => prefs.update({ ecran: on }),
});

export const showSplash = (shell: Shell) =>
  openOwnWindow(shell, { page: 'splash', query: { version: VERSION }, size: { width: 860, height: 480 } });

const delay = (ms: number) => new Promise(end => setTimeout(end, Math.max(ms, 0)).unref());

/** Settles when the first window may come. It never fails. */
export async function runStartup(splash: OwnWindow | null, steps: readonly StartupStep[]) {
  const waiting = new Set(steps);
  const weightOf = (some: Iterable<StartupStep>) => [...some].reduce((sum, { weight }) => sum + weight, 0);
  function draw() {
    const [first] = waiting;
    splash?.view.tell('onProgress', 1 - (0.95 * weightOf(waiting)) / weightOf(steps), first?.label ?? t('Ouverture…'));
  }
  let shownAt: number | undefined;
  splash?.onShown(() => {
    shownAt = Date.now();
  });

  draw();
  const ends = steps.map(async step => {
    await step.done.catch(() => {});
    waiting.delete(step);
    draw();
  });
  await Promise.race([Promise.all(ends), delay(MAX_WAIT_MS)]);
  // One that nobody has seen yet, or that the user has closed, is no reason to wait.
  if (shownAt === undefined || !splash?.window.alive) return;
  await delay(shownAt + MIN_SHOWN_MS - FULL_BAR_MS - Date.now());
  waiting.clear();
  draw();
  await delay(FULL_BAR_MS);
}
