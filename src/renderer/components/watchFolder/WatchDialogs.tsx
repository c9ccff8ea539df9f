/*
 * Chooses between the two dialogs of the watched folder by one shared field, which the buttons of
 * the tasks set.
 */
import { watchUi } from '../../state/watchFolder/watchUi';
import { useAppWindow, useSlice } from '../../window/hooks';
import { WatchFolderHost } from './settings/WatchFolderHost';
import { WatchTasksHost } from './tasks/WatchTasksHost';

/** The settings, or the tasks with their log. */
export default function WatchDialogs() {
  const app = useAppWindow();
  // Gives a handler, so nothing is set before the click.
  const open = (open: 'settings' | null) => () => app.set(watchUi, { open });
  if (useSlice(watchUi).open === 'settings') return <WatchFolderHost />;
  return <WatchTasksHost onSettings={open('settings')} onClose={open(null)} />;
}
