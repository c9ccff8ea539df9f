import { removeTask, updateTask } from '../../../../core/watchFolder/watchTasks';
import { changeTasks, watchRun } from '../../../state/watchFolder/watchFolder';
import type { AppWindow } from '../../../window/appWindow';

/** Takes a task off the list. A file that still waits is put away without conversion, or it would arrive again. */
export async function removeFromFolder(app: AppWindow, id: string) {
  const task = app.get(watchRun).tasks.find(task => task.id === id);
  if (!task) return;
  const { state, stored, location } = task;
  if (!stored && (state === 'waiting' || state === 'suspended')) {
    changeTasks(app, tasks => updateTask(tasks, id, { state: 'suspended' }));
    const end = await (await app.platform.watchFolder()).putAway(location);
    if (end.is === 'stuck') {
      changeTasks(app, tasks => updateTask(tasks, id, { detail: end.reason }));
      return;
    }
  }
  changeTasks(app, tasks => removeTask(tasks, id));
}
