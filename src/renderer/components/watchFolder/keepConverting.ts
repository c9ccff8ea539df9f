/*
 * Starts conversions while the tasks and the settings leave room for another. A change of either
 * runs one loop, which asks for a single next task at a time and hands it to the converter without
 * waiting for the result. What becomes of a task is written back into the same list, so a finished
 * file brings on the next.
 */
import { isWatching } from '../../../core/watchFolder/watchSettings';
import { tasksToStart, updateTask, type WatchTask } from '../../../core/watchFolder/watchTasks';
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { changeTasks, watchFolder, watchRun } from '../../state/watchFolder/watchFolder';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';
import type { Telling } from './telling';

/** Whenever tasks or settings change, starts what there is room for. */
export function keepConverting(app: AppWindow, telling: Telling) {
  let isStarting = false;

  function start() {
    // Each started file changes the tasks, and comes back here.
    if (isStarting) return;
    isStarting = true;
    for (let next = nextTask(app); next; next = nextTask(app)) void convert(app, telling, next);
    isStarting = false;
  }
  return allOff(
    watch(app, watchRun, run => run, start),
    watch(app, watchFolder, ({ settings }) => settings, start),
  );
}

function nextTask(app: AppWindow) {
  const { settings } = app.get(watchFolder);
  const { tasks, isPaused, isPrimary, closed } = app.get(watchRun);
  return isPrimary && !isPaused && !closed && isWatching(settings)
    ? tasksToStart(tasks, settings.processes)[0]
    : undefined;
}

async function convert(app: AppWindow, telling: Telling, task: WatchTask) {
  const change = (changes: Partial<WatchTask>) => changeTasks(app, tasks => updateTask(tasks, task.id, changes));
  // Must come before the first await: the loop in start asks again at once, and a task not yet
  // running would be offered without end.
  change({ state: 'running', detail: t('Préparation…') });
  try {
    const { convertTask } = await import('./convertTask');
    await convertTask(app, telling, task);
  } catch (error) {
    // A failed import of the converter ends here too, so the task doesn't stay running.
    change({ state: 'failed', detail: describeLoadError(error) });
  }
}
