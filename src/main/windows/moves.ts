import type { TabDrop } from '../../bridge/tabs';
import type { Point, View } from '../shell/shell';
import { newFrame } from './opening';
import { CASCADE, contains, MIN_SIZE, placed, sideBySide, workAreaAt, workAreaOf } from './placement';
import { type Frame, findTab, type OpenWindows, ownerOf, type Tab } from './records';
import { activate, activateAt, bringForward, closeFrame } from './showing';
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
  activateAt(windows, frame, (frame.tabs.indexOf(frame.active) + step + length) % length);
}

/** A tab of any window, dropped on the tab strip of this page. */
export async function attachTab(windows: OpenWindows, page: View, id: number, index: number) {
  const target = ownerOf(windows, page)?.frame;
  const place = findTab(windows, id);
  if (target && place && Number.isFinite(index)) {
    await moveTab(windows, place.tab, place.frame, target, Math.round(index));
  }
}

export async function moveTabToWindow(windows: OpenWindows, id: number, windowId: number) {
  const place = findTab(windows, id);
  const target = windows.frames.find(frame => frame.id === windowId);
  if (target && place) await moveTab(windows, place.tab, place.frame, target, target.tabs.length);
}

/** Without a drop, the tab's menu asked for a new window. */
export async function detachTab(windows: OpenWindows, page: View, id: number, drop?: TabDrop) {
  const place = findTab(windows, id);
  if (!place) return;
  const { frame, tab } = place;
  if (!drop && frame.tabs.length < 2) return;

  const point = drop && (dropPoint(drop) ?? (await pointerOutside(windows)));
  if (drop && !point) return;
  const [screens, bounds] = await Promise.all([windows.shell.screens(), frame.win.normalBounds()]);
  const corner = point ?? { x: bounds.x + CASCADE, y: bounds.y + CASCADE };
  const offset = drop ? { x: drop.offsetX, y: drop.offsetY } : { x: 0, y: 0 };
  const target = placed(corner, offset, bounds, workAreaAt(screens, corner));

  // The tab may have moved or closed while the desktop answered.
  if (!frame.tabs.includes(tab)) return;
  if (frame.tabs.length > 1) return moveTab(windows, tab, frame, newFrame(windows, false, target), 0);
  if (!point) return;

  const droppedOnItself = ownerOf(windows, page)?.frame === frame && contains(await frame.win.bounds(), point);
  if (droppedOnItself || (await frame.win.state()) === 'fullscreen') return;
  frame.win.place(target);
  frame.win.raise();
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
  const place = findTab(windows, id);
  if (!place) return;
  const { frame, tab } = place;
  const [screens, bounds] = await Promise.all([windows.shell.screens(), frame.win.bounds()]);
  if (!frame.tabs.includes(tab) || frame.tabs.length < 2) return;
  const [left, right] = sideBySide(workAreaOf(screens, bounds), MIN_SIZE);
  frame.win.place(left);
  await moveTab(windows, tab, frame, newFrame(windows, false, right), 0);
}
