import type { Event } from '../../shared/signal';
import type { ShellWindow, View } from '../shell/shell';
import { hasHelper } from '../tools/toolPath';
import { updateSettings } from '../updates/updateSettings';
import { hasPrinter } from '../virtualPrinter/control/hasPrinter';
import { type Frame, frameOf, type OpenWindows, ownerOf, type Tab } from './records';
import { refresh } from './strip';

/** Shows a tab of its window, which does not come forward by that. */
export function activate(windows: OpenWindows, frame: Frame, tab: Tab, focus = true) {
  frame.active = tab;
  frame.wanted = null;
  // The user is elsewhere now: what is still on its way comes behind.
  for (const other of frame.tabs) other.awaited = false;
  frame.win.show(tab.view, focus);
  refresh(windows);
}

/** Where the user goes. An empty page would tell him nothing: it comes once it is drawn, be it without its document. */
export function goToTab(windows: OpenWindows, frame: Frame, tab: Tab) {
  if (tab.shown || tab.ready) return activate(windows, frame, tab);
  frame.wanted = tab;
  for (const other of frame.tabs) other.awaited = other === tab;
}

export function showWanted(windows: OpenWindows, tab: Tab) {
  const frame = frameOf(windows, tab);
  if (frame?.wanted === tab) activate(windows, frame, tab);
}

/** Of the tabs that are to come in place of the one shown, the last does once it is ready. */
export function showAwaited(windows: OpenWindows, frame: Frame) {
  const next = frame.tabs.findLast(({ awaited }) => awaited);
  if (!next?.ready) return;
  // The keyboard stays with a window that has got it meanwhile, such as that of the next print.
  const { focused, shell } = windows;
  const isElsewhere = (focused && focused !== frame) || (shell.focusedWindow && shell.focusedWindow !== frame.win);
  activate(windows, frame, next, !isElsewhere);
}

/** Puts a window on the screen, once it has its place there. */
export async function reveal(frame: Frame) {
  await frame.placed;
  if (!frame.win.alive || frame.win.visible) return;
  frame.win.reveal(frame.maximized ? 'maximized' : 'normal');
  frame.revealed.emit();
}

/** Settles too when the window closes without having been seen. */
export const whenVisible = ({ win, revealed }: Frame) =>
  new Promise<void>(resolve => {
    if (win.visible) return resolve();
    revealed.on(resolve);
    win.onClosed(resolve);
  });

/** Settles once this page tells it. Never when it closes before that. */
const whenTold = (event: Event<[page: View]>, page: View | null) =>
  new Promise<void>(resolve => {
    const off = event(from => {
      if (from !== page) return;
      off();
      resolve();
    });
    page?.onClosed(off);
  });

/** Once this page has its documents back, and the user has answered what was asked and told about them. */
export const whenOffered = (windows: OpenWindows, page: View | null) =>
  whenTold(windows.copiesOffered.on, page).then(() => windows.telling);
export const whenDocumentShown = ({ documentShown }: OpenWindows, page: View | null) =>
  whenTold(documentShown.on, page);

export async function bringForward(frame: Frame) {
  await reveal(frame);
  if (frame.win.alive) frame.win.raise();
}

/** Ends the hold of the start-up. */
export async function release({ frames }: OpenWindows, win: ShellWindow) {
  const frame = frames.find(each => each.win === win);
  if (!frame) return;
  frame.held = false;
  if (frame.active?.ready) await reveal(frame);
}

export async function showTab(windows: OpenWindows, page: View) {
  const found = ownerOf(windows, page);
  if (!found) return;
  activate(windows, found.frame, found.tab);
  await bringForward(found.frame);
}

/** Loads the program's page into a tab; after a failure it offers the recovery copies. */
export function loadInterface({ safeMode }: OpenWindows, tab: Tab, afterFailure = false) {
  tab.page = 'loading';
  tab.shown = false;
  tab.view.load('interface', {
    ...(tab.follows && { suivi: '1' }),
    ...(afterFailure && { reprise: '1' }),
    ...(safeMode && { 'sans-echec': '1' }),
    ...(hasHelper() && { outils: '1' }),
    ...(hasPrinter() && { imprimante: '1' }),
    ...(updateSettings() && { maj: '1' }),
  });
}

/** Removes a tab without asking; its window goes with the last one. */
export function removeTab(windows: OpenWindows, frame: Frame, tab: Tab) {
  const at = frame.tabs.indexOf(tab);
  if (at < 0) return;
  if (frame.tabs.length === 1 || !frame.win.alive) return closeFrame(windows, frame);
  frame.tabs.splice(at, 1);
  // The next tab is on the screen before this one goes: the window never stands empty.
  if (frame.active === tab) activateAt(windows, frame, at);
  else showAwaited(windows, frame);
  refresh(windows);
  tab.view.close();
}

/** The tab now at this position, or the last one. */
export function activateAt(windows: OpenWindows, frame: Frame, at: number, focus = true) {
  const tab = frame.tabs[at] ?? frame.tabs.at(-1);
  if (tab) activate(windows, frame, tab, focus);
}

/** Closes a window and its tabs without asking. */
export function closeFrame(windows: OpenWindows, frame: Frame) {
  const at = windows.frames.indexOf(frame);
  if (at < 0) return;
  windows.frames.splice(at, 1);
  if (windows.focused === frame) windows.focused = null;
  const tabs = frame.tabs.splice(0);
  frame.win.destroy();
  for (const { view } of tabs) view.close();
  refresh(windows);
  if (windows.frames.length) return;
  windows.spare?.tab.view.close();
  windows.lastClosed.emit();
}

/** Shows a tab's window at once, so that a failure at launch does not wait for the end of the start-up. */
export async function revealFor(windows: OpenWindows, tab: Tab): Promise<Frame | undefined> {
  const frame = frameOf(windows, tab);
  if (frame) await reveal(frame);
  return frame;
}
