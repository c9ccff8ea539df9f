import { changeTasks } from '../../state/watchFolder/watchFolder';
import type { AppWindow } from '../../window/appWindow';

const EVERY_MS = 300;

const latest = new Map<string, string>();

/** Recognition tells of each page, and four files may be under way: the list changes for all of them at once. */
export function showStep(app: AppWindow, id: string, detail: string) {
  const isTimed = latest.size > 0;
  latest.set(id, detail);
  if (isTimed) return;
  setTimeout(() => {
    const steps = new Map(latest);
    latest.clear();
    changeTasks(app, tasks =>
      tasks.map(task => {
        const detail = steps.get(task.id);
        return detail === undefined || task.state !== 'running' ? task : { ...task, detail };
      }),
    );
  }, EVERY_MS);
}
