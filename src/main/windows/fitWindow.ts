import type { View } from '../shell/shell';
import { COMFORTABLE_SIZE, centeredIn, placed, workAreaOf } from './placement';
import { type OpenWindows, ownerOf } from './records';

/** Makes a page's window wider and higher, in pixels, as far as it stays whole on its screen. */
export async function fitWindow(windows: OpenWindows, page: View, wider: number, higher: number) {
  const found = await findWindow(windows, page);
  if (!found || found.state === 'fullscreen') return;
  const { win, bounds, area } = found;
  const size = {
    width: Math.max(COMFORTABLE_SIZE.width, Math.round(bounds.width + wider)),
    height: Math.max(COMFORTABLE_SIZE.height, Math.round(bounds.height + higher)),
  };
  win.place(placed(bounds, { x: 0, y: 0 }, size, area));
}

export async function centerWindow(windows: OpenWindows, page: View) {
  const found = await findWindow(windows, page);
  if (found?.state === 'normal') found.win.place(centeredIn(found.bounds, found.area));
}

/** The window of a page; nothing for one in the task bar: to give it a place would bring it back. */
async function findWindow(windows: OpenWindows, page: View) {
  const win = ownerOf(windows, page)?.frame.win;
  if (!win) return null;
  const [state, bounds, screens] = await Promise.all([win.state(), win.bounds(), windows.shell.screens()]);
  return state === 'minimized' ? null : { win, state, bounds, area: workAreaOf(screens, bounds) };
}
