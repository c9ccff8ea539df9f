import { Signal } from '../../shared/signal';
import { logError } from '../journal/errorLog';
import type { Rect, ShellWindow } from '../shell/shell';
import { closeWindow } from './closing';
import { freshFailureState } from './failureState';
import { tabGone } from './followers';
import { loadGuarded, watchInterface } from './guard';
import { CASCADE, cascadeFrom, centeredIn, DEFAULT_SIZE, MIN_SIZE, workAreaOf } from './placement';
import { type Frame, followersOf, frameOf, type OpenWindows, type PendingDocuments, type Tab } from './records';
import { activate, closeFrame, removeTab, reveal } from './showing';

/** A new window with its first tab, shown once its page has loaded; a held one waits for the start-up. */
export function createFrame(windows: OpenWindows, pending?: Partial<PendingDocuments>, held = false): ShellWindow {
  const frame = newFrame(windows, held);
  addTab(windows, frame, pending);
  return frame.win;
}

/** A hidden window without a tab. Without bounds it finds its place while its first page loads. */
export function newFrame(windows: OpenWindows, held = false, bounds?: Rect): Frame {
  const { shell, frames, focused, colors, count } = windows;
  const win = shell.createWindow({ bounds: bounds ?? { x: 0, y: 0, ...DEFAULT_SIZE }, minimum: MIN_SIZE });
  const frame: Frame = {
    id: ++count.frames,
    win,
    tabs: [],
    active: null,
    held,
    maximized: false,
    placed: Promise.resolve(),
    revealed: new Signal(),
    asking: false,
  };
  frames.push(frame);
  win.setColors(colors.background, colors.text);
  win.onFocused(() => {
    windows.focused = frame;
  });
  win.onCloseAsked(() => void closeWindow(windows, frame));
  win.onClosed(() => closeFrame(windows, frame));
  if (!bounds) {
    frame.placed = findPlace(windows, frame, focused).catch(error =>
      logError({
        level: 'AVERT',
        source: 'fenêtres',
        message: `Fenêtre ${frame.id} non placée`,
        detail: String(error),
      }),
    );
  }
  return frame;
}

/** Beside the window that it comes from, and maximised like it; a first window is maximised. */
async function findPlace({ shell }: OpenWindows, frame: Frame, from: Frame | null) {
  const screens = await shell.screens();
  if (from) {
    const [state, bounds] = await Promise.all([from.win.state(), from.win.normalBounds()]);
    frame.win.place(cascadeFrom(bounds, workAreaOf(screens, bounds), CASCADE));
    frame.maximized = state === 'maximized';
  } else {
    const screen = screens.find(({ primary }) => primary) ?? screens[0];
    if (screen) frame.win.place(centeredIn(DEFAULT_SIZE, screen.workArea));
    frame.maximized = true;
  }
}

/** A new tab after the one shown, which it replaces on the screen. */
export function addTab(windows: OpenWindows, frame: Frame, pending?: Partial<PendingDocuments>, follows?: Tab): Tab {
  const view = windows.shell.createView();
  const tab: Tab = {
    id: ++windows.count.tabs,
    view,
    title: '',
    dirty: false,
    hasDoc: false,
    page: 'loading',
    shown: false,
    guard: { failure: freshFailureState() },
    pending: { paths: [], documents: [], commands: [], ...pending },
    follows,
    copy: follows && 1 + Math.max(1, ...followersOf(windows, follows).map(({ tab }) => tab.copy ?? 1)),
  };
  const { primary } = windows;
  if (!follows && !(primary && frameOf(windows, primary))) windows.primary = tab;
  frame.tabs.splice(frame.active ? frame.tabs.indexOf(frame.active) + 1 : 0, 0, tab);
  frame.win.add(view);

  windows.setupSpellcheck(view);
  watchInterface(windows, tab);
  view.onLoaded(() => {
    const holder = frameOf(windows, tab);
    if (holder && !holder.held) void reveal(holder);
  });
  view.onClosed(() => {
    const holder = frameOf(windows, tab);
    if (holder) removeTab(windows, holder, tab);
    tabGone(windows, tab);
    windows.documentLost.emit(view);
  });

  loadGuarded(windows, tab);
  activate(windows, frame, tab);
  return tab;
}
