/*
 * Joins the dialog of the watched folder to the state of this window and to the platform. The run
 * and the log are read as slices, so the dialog is drawn again when they change; its buttons
 * become pure changes of the task list, applied through changeTasks. Removing a task, opening the
 * output folder and saving the log return promises, whose failures the dialog shows.
 */
import { useEffect, useState } from 'react';
import { watchLogCsv } from '../../../../core/watchFolder/watchLogCsv';
import { clearFinished, retryTask, toggleSuspend } from '../../../../core/watchFolder/watchTasks';
import { t } from '../../../i18n';
import { setStatus } from '../../../state/frame/status';
import {
  changeTasks,
  changeWatchLog,
  followWatchLog,
  loadWatchFolder,
  watchLog,
  watchRun,
} from '../../../state/watchFolder/watchFolder';
import { pauseWatching } from '../../../state/watchFolder/watchPause';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { saveMade } from '../../files/saving/writeMade';
import { removeFromFolder } from './removeFromFolder';
import { WatchTasksDialog } from './WatchTasksDialog';

interface WatchTasksHostProps {
  onSettings(): void;
  onClose(): void;
}

/**
 * Writes the entries as they are at the click, and the complete log rather than the part the list
 * shows.
 */
async function saveLog(app: AppWindow) {
  const csv = new TextEncoder().encode(watchLogCsv(app.get(watchLog).entries));
  const where = await saveMade(app, csv, t('Journal du dossier surveillé.csv'), {
    name: t('Fichier CSV'),
    extensions: ['csv'],
  });
  // No place comes back when nothing was saved, and then the status bar is left as it is.
  if (where) setStatus(app, t('Journal enregistré : {where}', { where }));
}

export function WatchTasksHost({ onSettings, onClose }: WatchTasksHostProps) {
  const app = useAppWindow();
  // The run's own isPrimary is renamed because the platform is asked as well; either answer is
  // enough to show the tasks here.
  const { isPaused, closed, tasks, isPrimary: watches } = useSlice(watchRun);
  const { entries } = useSlice(watchLog);
  // Another tab may have changed them.
  const [settings] = useState(loadWatchFolder);
  /** The watcher knows only at its next look. */
  const [isPrimary, setPrimary] = useState(true);
  // Until the answer comes the tab counts as primary, so the tasks are shown first and not the
  // note about another tab.
  useEffect(() => void app.platform.tabs.isPrimary().then(setPrimary), [app]);
  useEffect(() => followWatchLog(app), [app]);

  return (
    <WatchTasksDialog
      isPrimary={isPrimary || watches}
      onShowTasks={async () => {
        // Closes this tab's dialog first, for the tasks are then shown in the other tab.
        onClose();
        (await app.platform.watchFolder()).showTasks();
      }}
      settings={settings}
      isPaused={isPaused}
      closed={closed}
      tasks={tasks}
      log={entries}
      onPause={pauseWatching}
      onShowOutput={() => app.platform.batch.showFolder(settings.output)}
      onToggle={id => changeTasks(app, tasks => toggleSuspend(tasks, id))}
      onRemove={id => removeFromFolder(app, id)}
      onRetry={ids => changeTasks(app, tasks => ids.reduce(retryTask, tasks))}
      onClearFinished={() => changeTasks(app, clearFinished)}
      onClearLog={() => changeWatchLog(app, [])}
      onSaveLog={() => saveLog(app)}
      onSettings={onSettings}
      onClose={onClose}
    />
  );
}
