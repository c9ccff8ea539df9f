import type { workstationMembers } from '../../bridge/workstation';
import { VERSION } from '../../shared/version';
import { t } from '../i18n';
import { type OwnWindow, openOwnWindow } from '../shell/ownWindow';
import type { PageHandlers } from '../shell/serve';
import type { Shell } from '../shell/shell';
import type { StartupPrefsFile } from '../startupPrefs';

export interface StartupStep {
  label: string;
  /** The step's share of the bar. */
  weight: number;
  /** A failure is an end too. */
  done: Promise<unknown>;
}

/** Since the first page could open. Whoever has his window sooner sees no splash. */
const SPLASH_AFTER_MS = 1500;

export const splashEnabled = (prefs: StartupPrefsFile) => prefs.read().ecran !== false;

export const splashHandlers = (prefs: StartupPrefsFile): PageHandlers<typeof workstationMembers> => ({
  splashEnabled: () => splashEnabled(prefs),
  setSplashEnabled: (_caller, on) => prefs.update({ ecran: on }),
});

/** Stands in for a window that is late, and tells of the steps that lead to it. */
export function showSplashUntil(shell: Shell, shown: Promise<unknown>, steps: readonly StartupStep[]) {
  const waiting = new Set(steps);
  let splash: OwnWindow | undefined;
  function draw() {
    const weightOf = (some: Iterable<StartupStep>) => [...some].reduce((sum, { weight }) => sum + weight, 0);
    const [first] = waiting;
    splash?.view.tell('onProgress', 1 - (0.95 * weightOf(waiting)) / weightOf(steps), first?.label ?? t('Ouverture…'));
  }
  for (const step of steps) {
    const end = () => {
      waiting.delete(step);
      draw();
    };
    step.done.then(end, end);
  }
  let isShown = false;
  function open() {
    if (isShown) return;
    splash = openOwnWindow(shell, { page: 'splash', query: { version: VERSION }, size: { width: 860, height: 480 } });
    draw();
  }
  shell.screens().then(
    () => setTimeout(open, SPLASH_AFTER_MS),
    () => {}, // Without a browser there is no splash either.
  );
  void shown.then(() => {
    isShown = true;
    splash?.close();
  });
}
