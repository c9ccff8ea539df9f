import { allOff } from '../../../shared/signal';
import type { CommandId } from '../../commands';
import { followAuthor, loadAuthor } from '../../state/comments/author';
import { documentState } from '../../state/document/document';
import { busy, setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import { followKeyboard } from './keyboard';
import { followTools } from './toolHints';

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

/** "Page 3 deleted" is no longer true once the page is back. What an action says of its own change waits for its end. */
const endOutdatedStatus = (app: AppWindow) =>
  watch(
    app,
    documentState,
    ({ revision }) => revision,
    () => app.get(busy) || setStatus(app, ''),
  );

export const frameFeature: Feature = {
  commands: { quit: ({ platform }) => platform.quit() },
  start(app) {
    void loadAuthor(app);
    return allOff(
      followAuthor(app),
      followKeyboard(app),
      followOutsideCommands(app),
      endOutdatedStatus(app),
      followTools(app),
    );
  },
};
