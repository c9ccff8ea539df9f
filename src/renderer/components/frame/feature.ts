import { allOff } from '../../../shared/signal';
import type { CommandId } from '../../commands';
import { loadAuthor } from '../../state/author';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { followKeyboard } from './keyboard';

/** What may be asked from outside: by the command line, the task bar, the icon of the watched folders. */
// biome-ignore format: a list
const OUTSIDE_COMMANDS: readonly CommandId[] = [
  'open', 'fromFile', 'add', 'scan', 'batch', 'watchTasks', 'watchPause', 'scanInbox',
];

function followOutsideCommands(app: AppWindow) {
  function run(asked: unknown) {
    const id = OUTSIDE_COMMANDS.find(id => id === asked);
    if (id) setTimeout(() => app.command(id));
  }
  app.platform.shortcuts.take().then(run, () => undefined);
  return app.platform.shortcuts.onCommand(run);
}

export const frameFeature: Feature = {
  commands: { quit: ({ platform }) => platform.quit() },
  start(app) {
    void loadAuthor(app);
    return allOff(followKeyboard(app), followOutsideCommands(app));
  },
};
