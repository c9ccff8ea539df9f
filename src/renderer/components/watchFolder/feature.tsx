/*
 * Ties the watched folder to the window through the watchUi slice. Commands write `open`, and each
 * dialog entry shows itself while that value is its own; `isOn` decides whether the watcher runs.
 * Dialogs, pause and watcher are imported when first needed.
 */
import { allOff } from '../../../shared/signal';
import { onStored } from '../../state/storage/storage';
import { WATCH_KEY, watchIsOn, watchUi } from '../../state/watchFolder/watchUi';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { during } from '../../window/slices';
import { lateDialog } from '../kit/dialogs/lateDialog';

const WatchDialogs = lateDialog(() => import('./WatchDialogs'));
const whileOpen = (open: 'settings' | 'tasks') => () => useSlice(watchUi).open === open && <WatchDialogs />;

/** Files that arrive in a folder are converted by themselves. */
export const watchFolderFeature: Feature = {
  commands: {
    watchFolder: app => app.set(watchUi, { open: 'settings' }),
    watchTasks: app => app.set(watchUi, { open: 'tasks' }),
    watchPause: async app => (await import('./togglePause')).togglePause(app),
  },
  dialogs: { watchFolder: whileOpen('settings'), watchTasks: whileOpen('tasks') },
  // A stored change merely refreshes `isOn`; `during` starts the watcher from that, and its signal
  // ends it.
  start: app =>
    allOff(
      onStored(WATCH_KEY, () => app.set(watchUi, { isOn: watchIsOn() })),
      during(
        app,
        watchUi,
        ({ isOn }) => isOn,
        async (_, signal) => (await import('./runWatchFolder')).runWatchFolder(app, signal),
      ),
    ),
};
