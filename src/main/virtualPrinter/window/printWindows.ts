import type { printWindowMembers } from '../../../bridge/printWindow';
import { openOwnWindow } from '../../shell/ownWindow';
import type { PageHandlers } from '../../shell/serve';
import type { Shell, View } from '../../shell/shell';

/** The windows that show a received print or the profiles. */
export function createPrintWindows(shell: Shell) {
  /** Their pages want to be asked before they close. */
  const guarded = new WeakSet<View>();

  function openWindow(query: Record<string, string>, title: string) {
    let isHung = false;
    const opened = openOwnWindow(shell, {
      page: 'printWindow/impression',
      query,
      size: { width: 900, height: 720 },
      minimum: { width: 640, height: 480 },
      onCloseAsked(view, close) {
        if (isHung || !guarded.has(view)) return close();
        view.tell('onPrintCloseAsked');
      },
    });
    opened.view.onUnresponsive(() => {
      isHung = true;
    });
    opened.view.onResponsive(() => {
      isHung = false;
    });
    opened.window.setTitle(title);
    return opened;
  }

  const handlers: PageHandlers<typeof printWindowMembers> = {
    closePrintWindow: ({ view }) => view.window?.destroy(),
    guardPrintWindow: ({ view }) => void guarded.add(view),
  };
  return { openWindow, handlers };
}
