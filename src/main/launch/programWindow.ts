import type { PlatformFile } from '../../bridge/documents';
import type { CrashCause } from '../../bridge/journal';
import type { CrashWindow } from '../journal/crashWindow';
import type { ShellWindow } from '../shell/shell';
import { type FirstWindowNeeds, startFirstWindow } from './startFirstWindow';

interface Needs extends Omit<FirstWindowNeeds, 'pending'> {
  crashes: Pick<CrashWindow, 'notifyWhenReady'>;
  /** For the first window of this core; `shown` settles when the user sees it. */
  onFirst(window: ShellWindow, shown: Promise<void>): void;
  /** Where there was none. Settles when the user sees it. */
  onOpened(shown: Promise<void>): void;
}

/** Opens the program for its user, also after a time without any window. */
export function createProgramWindow({ crashes, onFirst, onOpened, ...needs }: Needs) {
  const { windows } = needs;
  let failure: Promise<CrashCause> | undefined;
  let isFirst = true;

  function open(pending: FirstWindowNeeds['pending'], onSeen = () => {}) {
    const window = startFirstWindow({ ...needs, pending });
    const shown = windows.whenShown(window);
    if (failure) {
      const offered = Promise.all([shown, windows.whenOffered(windows.firstContents(window))]);
      void failure.then(cause => crashes.notifyWhenReady(cause, window, offered));
      failure = undefined;
    }
    onOpened(shown);
    // It answers only once it stands on the screen.
    void shown.then(() => window.bounds()).then(onSeen);
    if (isFirst) onFirst(window, shown);
    isFirst = false;
    return window;
  }

  return {
    /** Files go to the window in front. Without any, it only comes forward. `onSeen` hears of a window that has to be made. */
    openProgram(paths: readonly string[], onSeen?: () => void) {
      if (windows.windowCount()) windows.openFromExplorer(paths);
      else open({ paths }, onSeen);
    },
    /** Opens a document that is not saved yet, in a tab of its own. Settles once its page has it. */
    openDocument(file: PlatformFile, onSeen: () => void) {
      const page = windows.windowCount()
        ? windows.openDocument(file)
        : windows.firstContents(open({ documents: [[file]] }, onSeen));
      return windows.whenDocumentShown(page);
    },
    /** The next window from nothing tells of it. */
    tellNext(cause: Promise<CrashCause> | undefined) {
      failure = cause;
    },
  };
}
