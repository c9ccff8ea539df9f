import { allOff } from '../../../shared/signal';
import { WATCH_KEY, watchIsOn, watchUi } from '../../state/watchFolder/watchUi';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { during } from '../../window/slices';

/** Files that arrive in a folder are converted by themselves. */
export const watchFolderFeature: Feature = {
  start: app =>
    allOff(
      followOtherTabs(app),
      during(
        app,
        watchUi,
        ({ isOn }) => isOn,
        async (_, signal) => (await import('./runWatchFolder')).runWatchFolder(app, signal),
      ),
    ),
};

function followOtherTabs(app: AppWindow) {
  const follow = ({ key }: StorageEvent) => key === WATCH_KEY && app.set(watchUi, { isOn: watchIsOn() });
  addEventListener('storage', follow);
  return () => removeEventListener('storage', follow);
}
