/*
 * Switches the pause of the watched folder on or off and says so in the status bar; a folder that
 * is not watched only gets a hint where to switch it on.
 */
import { t } from '../../i18n';
import { setStatus } from '../../state/frame/status';
import { pauseWatching, watchIsPaused } from '../../state/watchFolder/watchPause';
import { watchUi } from '../../state/watchFolder/watchUi';
import type { AppWindow } from '../../window/appWindow';

export function togglePause(app: AppWindow) {
  if (!app.get(watchUi).isOn) {
    setStatus(app, t('Dossier surveillé arrêté : activez-le dans Conversion › Dossier surveillé.'));
    return;
  }
  // Computed once, before the change, so the sentence below tells the new state.
  const isPaused = !watchIsPaused();
  pauseWatching(isPaused);
  setStatus(app, isPaused ? t('Surveillance du dossier en pause.') : t('Surveillance du dossier reprise.'));
}
