import { editItems } from '../../editMenu/editMenu';
import { centredOver } from '../../shell/dialogs/dialogWindows';
import { type OwnWindow, openOwnWindow } from '../../shell/ownWindow';
import type { Rect, Shell, Size, View } from '../../shell/shell';
import { CASCADE, cascadeFrom, workAreaOf } from '../../windows/placement';

const SIZE: Size = { width: 900, height: 720 };
const SMALLEST: Size = { width: 640, height: 480 };
/** Each is a page with a process of its own, and somebody may print fifty files at once. */
const MOST_OPEN = 8;

/** The windows of received prints and that of the print profiles. None stands quite over another one. */
export function createPrintWindows(shell: Shell) {
  const open = new Set<OwnWindow>();
  const later: (() => void)[] = [];
  let last: Rect | undefined;

  return {
    has: (page: View) => [...open].some(({ view }) => view === page),
    /** At once, or when enough of the others are closed. */
    whenRoom(task: () => void) {
      if (open.size < MOST_OPEN) task();
      else later.push(task);
    },
    open(query: Readonly<Record<string, string>>, title: string): OwnWindow {
      if (!open.size) last = undefined;
      const own = openOwnWindow(shell, {
        page: 'printWindow/impression',
        query,
        size: SIZE,
        minimum: SMALLEST,
        place(over, size, screens) {
          last = last ? cascadeFrom(last, workAreaOf(screens, last), CASCADE) : centredOver(over, size, screens);
          return last;
        },
      });
      open.add(own);
      own.window.setTitle(title);
      own.view.onEditMenu(target => target.editable && own.view.popUpMenu(editItems(own.view, target)));
      own.window.onClosed(() => {
        open.delete(own);
        if (!shell.ending) later.shift()?.();
      });
      return own;
    },
  };
}
