import type { CrashCause } from '../../bridge/journal';
import type { CrashWindow } from '../journal/crashWindow';
import type { ShellWindow } from '../shell/shell';
import { type FirstWindowNeeds, startFirstWindow } from './startFirstWindow';

interface Needs extends Omit<FirstWindowNeeds, 'paths'> {
  crashes: Pick<CrashWindow, 'notifyWhenReady'>;
  /** For the first window of this core; `shown` settles when the user sees it. */
  onFirst(window: ShellWindow, shown: Promise<void>): void;
}

/** Opens the program for its user, also after a time without any window. */
export function createProgramWindow({ crashes, onFirst, ...needs }: Needs) {
  const { windows } = needs;
  let failure: Promise<CrashCause> | undefined;
  let isFirst = true;

  function open(paths: readonly string[]) {
    const window = startFirstWindow({ ...needs, paths });
    const shown = windows.whenShown(window);
    if (failure) {
      const offered = Promise.all([shown, windows.whenOffered(windows.firstContents(window))]);
      void failure.then(cause => crashes.notifyWhenReady(cause, window, offered));
      failure = undefined;
    }
    if (isFirst) onFirst(window, shown);
    isFirst = false;
  }

  return {
    /** Files go to the window in front. Without any, it only comes forward. */
    openProgram(paths: readonly string[]) {
      if (windows.windowCount()) windows.openFromExplorer(paths);
      else open(paths);
    },
    /** The next window from nothing tells of it. */
    tellNext(cause: Promise<CrashCause>) {
      failure = cause;
    },
  };
}
