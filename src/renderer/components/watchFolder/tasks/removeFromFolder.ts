import { removeTask } from '../../../../core/watchFolder/watchTasks';
import { t } from '../../../i18n';
import { changeTasks, watchRun } from '../../../state/watchFolder/watchFolder';
import type { AppWindow } from '../../../window/appWindow';

/** Takes a task off the list. A file that still waits is put away without conversion; if it can't be, this fails. */
export async function removeFromFolder(app: AppWindow, id: string) {
  const task = app.get(watchRun).tasks.find(task => task.id === id);
  changeTasks(app, tasks => removeTask(tasks, id));
  if (!task || task.stored || !['waiting', 'suspended'].includes(task.state)) return;
  const { name, location, results } = task;
  const end = await (await app.platform.watchFolder()).putAway(location, results.length > 0);
  if (end.is === 'stuck')
    throw new Error(t('« {name} » est resté dans le dossier surveillé : {reason}', { name, reason: end.reason }));
}
