import { expect, test, vi } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { addTasks, updateTask } from '../../../core/watchFolder/watchTasks';
import { inbox, inboxUi } from '../ocr/inbox';
import { changeTasks, watchFolder, watchRun } from '../watchFolder/watchFolder';
import { watchUi } from '../watchFolder/watchUi';
import { tellIcon } from './tellIcon';

test('the tab that does the work tells what the icon shows, and only what is new', () => {
  const told = vi.fn();
  const { app } = playWindow([], { setAutomationTray: told });
  const last = () => told.mock.lastCall?.[0];
  app.set(inbox, { folder: '/scanner', notify: true });
  tellIcon(app);
  tellIcon(app);
  expect(told).not.toHaveBeenCalled();
  app.set(inboxUi, { isPrimary: true });
  expect(last()).toEqual({ inbox: true });

  app.set(watchFolder, { settings: { enabled: true, input: '/in', output: '/out', tray: true } });
  app.set(watchUi, { isOn: true });
  changeTasks(app, tasks =>
    addTasks(
      tasks,
      ['a', 'b', 'c'].map(name => ({ name, location: `/in/${name}` })),
    ),
  );
  const [first] = app.get(watchRun).tasks;
  changeTasks(app, tasks => updateTask(tasks, first?.id ?? '', { state: 'running' }));
  expect(last()).toEqual({ watch: { paused: false, waiting: 2, running: 1, failed: 0 }, inbox: true });
  const { length } = told.mock.calls;
  changeTasks(app, tasks => updateTask(tasks, first?.id ?? '', { detail: 'Page 2…' }));
  expect(told).toHaveBeenCalledTimes(length);

  app.set(inbox, { notify: false });
  // By another tab.
  app.set(watchUi, { isOn: false });
  expect(last()).toEqual({ inbox: false });
});
