import { removeTask, updateTask } from '../../../../core/watchFolder/watchTasks';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { changeTasks, watchRun } from '../../../state/watchFolder/watchFolder';
import type { AppWindow } from '../../../window/appWindow';

/** Takes a task off the list. A file that still waits is put away without conversion, or it would arrive again. */
export async function removeFromFolder(app: AppWindow, id: string) {
  const task = app.get(watchRun).tasks.find(task => task.id === id);
  if (!task) return;
  const { state, stored, location } = task;
  if (!stored && (state === 'waiting' || state === 'suspended')) {
    changeTasks(app, tasks => updateTask(tasks, id, { state: 'suspended' }));
    try {
      await app.platform.batch.moveToProcessed(location);
    } catch (error) {
      changeTasks(app, tasks => updateTask(tasks, id, { detail: describeLoadError(error) }));
      return;
    }
  }
  changeTasks(app, tasks => removeTask(tasks, id));
}
