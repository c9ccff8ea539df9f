import { documentMembers } from '../../bridge/documents';
import { serve, tellPage } from '../shell/serve';
import type { Shell, View } from '../shell/shell';
import type { ShortcutCommand } from './arguments';

/**
 * Passes the commands of launches to the page in front. While no page can take one, it waits for the next that asks,
 * like the command of the program's own launch.
 */
export function createLaunchCommands(shell: Shell, frontPage: () => View | null, first: ShortcutCommand | null) {
  let waiting = first;
  serve(shell, documentMembers, {
    takeStartupCommand() {
      const command = waiting;
      waiting = null;
      return command;
    },
  });
  return {
    sendCommand(command: ShortcutCommand) {
      const page = frontPage();
      if (page) tellPage(page, 'onRunCommand', command);
      else waiting = command;
    },
  };
}
