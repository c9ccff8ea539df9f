import type { Event } from '../../shared/signal';
import { t, unsettleLanguage } from '../i18n';
import { logError } from '../journal/errorLog';
import { documentQueue } from '../saving/writeQueue';
import type { Shell } from '../shell/shell';
import type { Return } from '../updates/updateService';
import type { Windows } from '../windows/windows';
import { BACKGROUND_SWITCH } from './arguments';
import type { Ending } from './ending';
import { relaunch } from './relaunch';

export interface LeavingNeeds {
  shell: Pick<Shell, 'ending' | 'onWindowsChanged' | 'onLost'>;
  windows: Pick<Windows, 'closeAll' | 'windowCount' | 'onLastClosed'>;
  ending: Pick<Ending, 'end'>;
  printer: {
    /** Whether the program stays for prints. */
    keepAlive(): boolean;
    /** No print is open or being made. */
    whenAnswered(): Promise<void>;
    /** Open ones wait for the next start. */
    whenMade(): Promise<unknown>;
    refreshIcon(): void;
    /** It was installed or removed, perhaps by another user. */
    onChanged: Event;
  };
  updates: {
    isWaiting(): Promise<boolean>;
    /** Gets the paths of the documents that were open until now. */
    install(stayed: boolean, documents?: readonly string[]): Promise<Return | undefined>;
  };
  session: { windowsAre(count: number): void };
  inBackground: boolean;
  /** What held for this launch only, or holds from the next one on, needs another core. */
  isOutdated(): boolean;
  /** The browser has taken all windows along, and the program stays. */
  onSurvived(reason: string): void;
}

/** In ms. Whoever repairs the printer may remove it first. */
const LONGEST_REPAIR = 5 * 60_000;

/** How the program leaves, or stays for prints, when its windows have closed. */
export function createLeaving({ shell, windows, ending, printer, updates, session, ...needs }: LeavingNeeds) {
  /** Ready for prints, without a window of its own. */
  let stays = needs.inBackground;
  /** How many have asked for the end and may still get it. */
  let endings = 0;
  /** Of any kind. */
  let openWindows = 0;

  /** An installer comes last, since it replaces what has not been loaded yet, and never beside a new start. */
  async function end(findReturn: () => Return | undefined | Promise<Return | undefined>) {
    endings++;
    await ending.end(0, async () => {
      const comesBack = await findReturn();
      if (comesBack) relaunch(...(comesBack === 'unseen' ? [BACKGROUND_SWITCH] : []));
    });
  }

  /** Asks every window, and ends also where the program would stay. Answers false when its user goes on. */
  async function leave(comesBack?: Return) {
    endings++;
    try {
      const documents = await windows.closeAll();
      if (!windows.windowCount()) {
        await printer.whenMade();
        await documentQueue.whenIdle();
      }
      // Whoever has started the program again meanwhile got a window of this core.
      if (windows.windowCount()) return false;
      await end(() => comesBack ?? updates.install(false, documents));
      return true;
    } finally {
      endings--;
    }
  }

  /** Called when the last document window has closed. */
  async function lastClosed() {
    if (endings) return;
    await printer.whenAnswered();
    await documentQueue.whenIdle();
    const wouldStay = printer.keepAlive();
    stays = wouldStay && !(await updates.isWaiting());
    if (endings) return;
    if (stays || windows.windowCount()) await rest();
    else await end(() => updates.install(wouldStay));
  }

  const isResting = () => stays && !endings && !shell.ending && !openWindows;
  /** Called when nothing of the program is on the screen any more, and it stays. */
  async function rest() {
    if (!isResting()) return;
    unsettleLanguage();
    printer.refreshIcon();
    if (!needs.isOutdated()) return;
    await printer.whenAnswered();
    await documentQueue.whenIdle();
    if (isResting()) await end(() => 'unseen');
  }

  /** Without a printer nobody sees it any more, or has any use for it. */
  async function leaveUnseen() {
    if (isResting() && !printer.keepAlive()) await lastClosed();
  }
  let leavesAt: NodeJS.Timeout | undefined;
  printer.onChanged(() => {
    clearTimeout(leavesAt);
    leavesAt = setTimeout(() => void leaveUnseen(), LONGEST_REPAIR).unref();
  });

  windows.onLastClosed(lastClosed);
  shell.onWindowsChanged(count => {
    // Windows that go with the browser don't close in order. A new one starts the next browser.
    if (!shell.ending || count > openWindows) session.windowsAre(count);
    openWindows = count;
    void rest();
  });
  shell.onLost(reason => {
    logError({ source: t('affichage'), message: reason });
    if (!printer.keepAlive()) return void ending.end(1);
    session.windowsAre(0);
    needs.onSurvived(reason);
  });
  return {
    leave,
    /** The user has left the program, and only a last print is being made. */
    isLeft: () => endings > 0 && !windows.windowCount(),
  };
}
