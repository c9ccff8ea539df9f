import type { AutomationState, automationMembers } from '../../bridge/automation';
import { allOff, type Off } from '../../shared/signal';
import type { PageHandlers } from '../shell/serve';
import type { View } from '../shell/shell';
import type { StatusArea, StatusIcon } from '../system/statusIcon/statusIcon';
import type { Windows } from '../windows/windows';
import { type AutomationCommand, automationLook } from './automationLook';
import { readState } from './readState';

/** In ms. The next tab looks every 15 s whether the work is now its own. */
const TAKE_OVER = 40_000;

interface Needs {
  status: Pick<StatusArea, 'addIcon' | 'notify'>;
  windows: Pick<Windows, 'showTab' | 'sendCommand' | 'sendCommandTo' | 'primaryPage'>;
  /** Brings a window forward, or opens one. */
  showProgram(): void;
}

/** The icon near the clock for the watched folder and the scan inbox. The page that does their work keeps it up to date. */
export function createAutomationIcon({ status, windows, showProgram }: Needs): PageHandlers<typeof automationMembers> {
  let owner: View | undefined;
  let state: AutomationState = { inbox: false };
  let icon: StatusIcon | undefined;
  let leaveOwner: Off = () => {};

  function run(command: AutomationCommand) {
    if (owner) return void windows.sendCommandTo(owner, command);
    // A notification may be clicked long after the last window has closed.
    showProgram();
    windows.sendCommand(command);
  }

  function refresh() {
    if (!owner || !(state.watch || state.inbox)) {
      icon?.remove();
      icon = undefined;
      return;
    }
    const look = automationLook(state, { run, showProgram: () => void (owner && windows.showTab(owner)) });
    if (icon) icon.change(look);
    else icon = status.addIcon(look);
  }

  function belongTo(page: View | undefined) {
    leaveOwner();
    owner = page;
    leaveOwner = page ? allOff(page.onClosed(passOn), page.onGone(passOn)) : () => {};
  }

  /** Another page takes the work over, or the same one once it has loaded again. Its icon is there already. */
  function passOn() {
    belongTo(windows.primaryPage());
    if (state.watch) state = { ...state, watch: { ...state.watch, waiting: 0, running: 0, failed: 0 } };
    refresh();
    const waiting = setTimeout(() => {
      belongTo(undefined);
      refresh();
    }, TAKE_OVER).unref();
    leaveOwner = allOff(leaveOwner, () => clearTimeout(waiting));
  }

  return {
    setAutomationTray({ view }, next) {
      if (!view.alive) return;
      belongTo(view);
      state = readState(next);
      refresh();
    },
    automationNotify({ view }, title, text) {
      if (view === owner && icon) status.notify({ title, text, onClick: () => run('scanInbox') });
    },
  };
}
