import type { TabDrop } from '../../bridge/tabs';
import type { Point, View } from '../shell/shell';
import { newFrame } from './opening';
import { CASCADE, contains, MIN_SIZE, placed, sideBySide, sizeToMove, workAreaAt, workAreaOf } from './placement';
import { type Frame, findTab, type OpenWindows, ownerOf, type Tab, type TabPlace } from './records';
import { activate, activateAt, bringForward, closeFrame, goToTab } from './showing';
import { refresh } from './strip';

/** The tab lands before the one now at this position. Its page goes along as it is; a window left empty closes. */
export async function moveTab(windows: OpenWindows, tab: Tab, from: Frame, to: Frame, index: number) {
  const at = from.tabs.indexOf(tab);
  if (at < 0) return;
  from.tabs.splice(at, 1);
  const target = from === to && at < index ? index - 1 : index;
  to.tabs.splice(Math.max(0, target), 0, tab);
  if (from === to) return refresh(windows);

  if (from.active === tab) activateAt(windows, from, at, false);
  to.win.add(tab.view);
  activate(windows, to, tab);
  if (!from.tabs.length) closeFrame(windows, from);
  await bringForward(to);
}

export function cycleTab(windows: OpenWindows, page: View, step: 1 | -1) {
  const frame = ownerOf(windows, page)?.frame;
  if (!frame?.active || frame.tabs.length < 2) return;
  const { length } = frame.tabs;
  const next = frame.tabs[(frame.tabs.indexOf(frame.wanted ?? frame.active) + step + length) % length];
  if (next) goToTab(windows, frame, next);
}

/** A tab of any window, dropped on the tab strip of this page. */
export async function attachTab(windows: OpenWindows, page: View, id: number, index: number) {
  const target = ownerOf(windows, page)?.frame;
  const found = findTab(windows, id);
  if (target && found && Number.isFinite(index)) {
    await moveTab(windows, found.tab, found.frame, target, Math.round(index));
  }
}

export async function moveTabToWindow(windows: OpenWindows, id: number, windowId: number) {
  const found = findTab(windows, id);
  const target = windows.frames.find(frame => frame.id === windowId);
  if (target && found) await moveTab(windows, found.tab, found.frame, target, target.tabs.length);
}

/** Without a drop, the tab's menu asked for a new window. */
export async function detachTab(windows: OpenWindows, page: View, id: number, drop?: TabDrop) {
  const found = findTab(windows, id);
  if (found && drop) await dropOutside(windows, page, found, drop);
  else if (found) await moveToNewWindow(windows, found);
}

async function moveToNewWindow(windows: OpenWindows, { frame, tab }: TabPlace) {
  const [screens, bounds] = await Promise.all([windows.shell.screens(), frame.win.normalBounds()]);
  // The tab may have moved or closed while the desktop answered.
  if (!frame.tabs.includes(tab) || frame.tabs.length < 2) return;
  const corner = { x: bounds.x + CASCADE, y: bounds.y + CASCADE };
  const area = workAreaAt(screens, corner);
  const target = placed(corner, { x: 0, y: 0 }, sizeToMove(bounds, area), area);
  await moveTab(windows, tab, frame, newFrame(windows, false, target), 0);
}

/** Under the pointer, a tab gets a window of its own; the only tab of a window takes that window along. */
async function dropOutside(windows: OpenWindows, page: View, { frame, tab }: TabPlace, drop: TabDrop) {
  const { win, tabs } = frame;
  const point = dropPoint(drop) ?? (await pointerOutside(windows));
  if (!point) return;
  const [screens, normal, bounds, state] = await Promise.all([
    windows.shell.screens(),
    win.normalBounds(),
    win.bounds(),
    win.state(),
  ]);
  if (!tabs.includes(tab)) return;
  const area = workAreaAt(screens, point);
  const target = placed(point, { x: drop.offsetX, y: drop.offsetY }, sizeToMove(normal, area), area);
  if (tabs.length > 1) return moveTab(windows, tab, frame, newFrame(windows, false, target), 0);

  const onItself = ownerOf(windows, page)?.frame === frame && contains(bounds, point);
  if (onItself || state === 'fullscreen') return;
  win.place(target);
  win.raise();
}

const dropPoint = ({ x, y }: TabDrop): Point | null => (x === undefined || y === undefined ? null : { x, y });

/**
 * Where a tab was let go that no page of ours took. Null over one of our windows: the drag was given up there, or the
 * window under the pointer has taken the tab by a request of its own.
 */
async function pointerOutside({ shell, frames }: OpenWindows): Promise<Point | null> {
  const point = await shell.pointer();
  const under = await Promise.all(
    frames
      .filter(({ win }) => win.visible)
      .map(async ({ win }) => (await win.state()) !== 'minimized' && contains(await win.bounds(), point)),
  );
  return under.includes(true) ? null : point;
}

/** The tab in a window of its own on the right half of the screen, its window on the left half. */
export async function tabSideBySide(windows: OpenWindows, id: number) {
  const found = findTab(windows, id);
  if (!found) return;
  const { frame, tab } = found;
  const [screens, bounds] = await Promise.all([windows.shell.screens(), frame.win.bounds()]);
  if (!frame.tabs.includes(tab) || frame.tabs.length < 2) return;
  const [left, right] = sideBySide(workAreaOf(screens, bounds), MIN_SIZE);
  frame.win.place(left);
  await moveTab(windows, tab, frame, newFrame(windows, false, right), 0);
}
