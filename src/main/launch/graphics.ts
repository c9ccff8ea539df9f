import type { workstationMembers } from '../../bridge/workstation';
import { t } from '../i18n';
import { logError } from '../journal/errorLog';
import type { PageHandlers } from '../shell/serve';
import type { StartupPrefs, StartupPrefsFile } from '../startupPrefs';

const FIRST_MINUTE_MS = 60_000;

export const hardwareAcceleration = (prefs: StartupPrefs, safeMode: boolean) =>
  !safeMode && prefs.acceleration !== false && !prefs.accelerationCoupee;

export const shouldCutAcceleration = (crashTimes: readonly number[], launchedAt: number) =>
  crashTimes.filter(time => time - launchedAt <= FIRST_MINUTE_MS).length >= 2;

export type Graphics = ReturnType<typeof setupGraphics>;

/** Whether this launch uses the graphics card. What is decided later holds for the next ones. */
export function setupGraphics(prefs: StartupPrefsFile, safeMode: boolean) {
  const active = hardwareAcceleration(prefs.read(), safeMode);
  const launchedAt = Date.now();
  const crashTimes: number[] = [];

  function processGone(clean: boolean) {
    if (clean || !active) return;
    const n = crashTimes.push(Date.now());
    if (!shouldCutAcceleration(crashTimes, launchedAt) || prefs.read().accelerationCoupee) return;
    try {
      prefs.update({ accelerationCoupee: { le: new Date().toISOString(), plantages: n } });
    } catch {
      return; // the next launch tries again
    }
    logError({
      source: t('carte graphique'),
      message: t(
        'Accélération matérielle coupée pour les prochains lancements : la carte graphique a planté {n} fois au démarrage.',
        { n },
      ),
    });
  }

  /** In French, for the journal and the report. */
  function accelerationSummary() {
    if (active || safeMode) return active ? 'active' : 'coupée (démarrage sans échec)';
    const cutOff = prefs.read().accelerationCoupee;
    return cutOff ? `coupée automatiquement le ${cutOff.le.slice(0, 10)}` : 'coupée (Options)';
  }

  const handlers: PageHandlers<typeof workstationMembers> = {
    graphicsState() {
      const { acceleration, accelerationCoupee } = prefs.read();
      return { wanted: acceleration !== false, autoOff: accelerationCoupee?.le ?? null, active, safeMode };
    },
    setGraphics: (_caller, on) => prefs.update({ acceleration: on, accelerationCoupee: undefined }),
  };
  /** What has been decided since holds for the next start. */
  const isOutdated = () => hardwareAcceleration(prefs.read(), safeMode) !== active;
  return { active, isOutdated, processGone, accelerationSummary, handlers };
}
