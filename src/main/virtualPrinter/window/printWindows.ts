import type { printWindowMembers } from '../../../bridge/printWindow';
import { Signal } from '../../../shared/signal';
import { editItems } from '../../editMenu/editMenu';
import { centredOver } from '../../shell/dialogs/dialogWindows';
import { type OwnWindow, openOwnWindow } from '../../shell/ownWindow';
import type { PageHandlers } from '../../shell/serve';
import type { Rect, Shell, View } from '../../shell/shell';
import { CASCADE, cascadeFrom, workAreaOf } from '../../windows/placement';

/** Each window is a page with a process of its own, and somebody may print fifty files at once. */
const MOST_OPEN = 8;

/** The windows that show a received print or the profiles. None stands quite over another one. */
export function createPrintWindows(shell: Shell) {
  const open = new Set<OwnWindow>();
  const waiting: (() => void)[] = [];
  const allClosed = new Signal();
  let last: Rect | undefined;
  /** Windows whose pages want to be asked before they close. */
  const guarded = new WeakSet<View>();

  function openWindow(query: Record<string, string>, title: string) {
    let isHung = false;
    if (!open.size) last = undefined;
    const opened = openOwnWindow(shell, {
      page: 'printWindow/impression',
      query,
      size: { width: 900, height: 720 },
      minimum: { width: 640, height: 480 },
      comesByItself: query.mode === 'job',
      place(over, size, screens) {
        last = last ? cascadeFrom(last, workAreaOf(screens, last), CASCADE) : centredOver(over, size, screens);
        return last;
      },
      onCloseAsked(view, close) {
        if (isHung || !guarded.has(view)) return close();
        view.tell('onPrintCloseAsked');
      },
    });
    const { view, window } = opened;
    open.add(opened);
    view.onUnresponsive(() => {
      isHung = true;
    });
    view.onResponsive(() => {
      isHung = false;
    });
    view.onEditMenu(target => target.editable && view.popUpMenu(editItems(view, target)));
    window.setTitle(title);
    window.onClosed(() => {
      open.delete(opened);
      if (!shell.ending) openWaiting();
      if (!open.size) allClosed.emit();
    });
    return opened;
  }

  /** At once, or when enough of the others are closed. */
  function whenRoom(task: () => void) {
    waiting.push(task);
    openWaiting();
  }
  function openWaiting() {
    while (open.size < MOST_OPEN && waiting.length) waiting.shift()?.();
  }

  /** Profiles name files and hold passwords: a document that takes over its page must not reach them. */
  function checkPage(page: View) {
    if (![...open].some(({ view }) => view === page)) throw new Error('this is not a print window');
  }

  const handlers: PageHandlers<typeof printWindowMembers> = {
    closePrintWindow({ view }) {
      checkPage(view);
      view.window?.destroy();
    },
    guardPrintWindow: ({ view }) => void guarded.add(view),
  };
  /** Settles once none is open, nor waits for room. */
  async function whenClosed() {
    if (!open.size) return;
    await new Promise<void>(resolve => {
      const off = allClosed.on(() => {
        off();
        resolve();
      });
    });
  }

  return { openWindow, whenRoom, checkPage, whenClosed, handlers };
}
