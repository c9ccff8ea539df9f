import type { documentMembers } from '../../bridge/documents';
import type { PageHandlers } from '../shell/serve';
import type { ShortcutCommand } from './arguments';

/** The command that the program was started with goes to the first page that asks. */
export function startupCommandHandlers(command: ShortcutCommand | null): PageHandlers<typeof documentMembers> {
  let waiting = command;
  return {
    takeStartupCommand() {
      const taken = waiting;
      waiting = null;
      return taken;
    },
  };
}
