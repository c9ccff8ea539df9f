/*
 * Puts failures that were reported from elsewhere into the task list and the log, leaving out
 * those already there.
 */
import type { FailedFile } from '../../../bridge/watchFolder';
import { addTasks, updateTask } from '../../../core/watchFolder/watchTasks';
import { changeTasks, loadWatchLog, log, watchRun } from '../../state/watchFolder/watchFolder';
import type { AppWindow } from '../../window/appWindow';

/** Failures of a tab that went before anybody could read them. */
export function recallFailures(app: AppWindow, failed: readonly FailedFile[]) {
  for (const { name, location, reason } of failed) {
    if (app.get(watchRun).tasks.some(task => task.location === location)) continue;
    changeTasks(app, tasks => {
      const added = addTasks(tasks, [{ name, location }]);
      // The check of locations above lets the last task be taken for the one just added.
      return updateTask(added, added.at(-1)?.id ?? '', { state: 'failed', detail: reason, stored: true });
    });
    // An entry whose detail goes on after the reason counts as the same failure.
    const isLogged = loadWatchLog().some(entry => entry.name === name && entry.detail.startsWith(reason));
    if (!isLogged) log(app, { name, location, state: 'failed', detail: reason });
  }
}
