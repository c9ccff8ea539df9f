import { isWatching, type WatchSettings } from '../../../../core/watchFolder/watchSettings';
import { t } from '../../../i18n';
import { setStatus } from '../../../state/frame/status';
import { saveWatchFolder, watchFolder } from '../../../state/watchFolder/watchFolder';
import { pauseWatching } from '../../../state/watchFolder/watchPause';
import { watchUi } from '../../../state/watchFolder/watchUi';
import type { AppWindow } from '../../../window/appWindow';

/** The watcher follows, in whichever tab it runs. Fails with a sentence when the settings can't be kept. */
export function applyWatchSettings(app: AppWindow, settings: WatchSettings) {
  if (!saveWatchFolder(settings))
    throw new Error(
      t('Cela n’a pas pu être gardé : la place réservée aux réglages d’Ostrel PDF est pleine ou fermée.'),
    );
  const { isOn: wasOn } = app.get(watchUi);
  const { input, output } = settings;
  const isOn = isWatching(settings);
  // A pause of earlier would keep from working what has just been switched on.
  if (isOn && !wasOn) pauseWatching(false);
  app.set(watchFolder, { settings });
  app.set(watchUi, { isOn });
  setStatus(
    app,
    isOn ? t('Dossier surveillé : {input} → {output}', { input, output }) : t('Dossier surveillé arrêté.'),
  );
}
