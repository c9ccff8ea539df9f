import { fileName } from '../../shared/fileName';
import { Signal } from '../../shared/signal';
import { logError } from '../journal/errorLog';
import type { Rect, ShellWindow } from '../shell/shell';
import { tabReady } from './arrivals';
import { closeWindow } from './closing';
import { freshFailureState } from './failureState';
import { tabGone } from './followers';
import { loadGuarded, unopened, watchInterface } from './guard';
import { tellNotOpened } from './notOpened';
import { setLocation } from './openFiles';
import { CASCADE, cascadeFrom, centeredIn, DEFAULT_SIZE, MIN_SIZE, workAreaOf } from './placement';
import {
  allTabs,
  type Frame,
  followersOf,
  frameOf,
  type OpenWindows,
  type PendingDocuments,
  type Tab,
} from './records';
import { activate, closeFrame, removeTab } from './showing';
import { refresh } from './strip';

/** In ms. A tab that takes longer is shown as it is. */
const LONGEST_UNSEEN = 20_000;
/** Of a page that the browser closes again and again before it has been seen. */
const MOST_RETURNS = 3;
/** In ms. Whoever opens a document has the processor for himself. */
const SPARE_AFTER = 1000;

/** A new window with its first tab, shown once that is ready; a held one waits for the start-up. */
export function createFrame(windows: OpenWindows, pending?: Partial<PendingDocuments>, held = false): ShellWindow {
  const frame = newFrame(windows, held);
  addTab(windows, frame, pending);
  return frame.win;
}

/** A hidden window without a tab. Without bounds it finds its place while its first page loads. */
export function newFrame(windows: OpenWindows, held = false, bounds?: Rect): Frame {
  const { shell, frames, focused, colors, count } = windows;
  const win = shell.createWindow({ bounds: bounds ?? DEFAULT_SIZE, minimum: MIN_SIZE });
  const frame: Frame = {
    id: ++count.frames,
    win,
    tabs: [],
    active: null,
    wanted: null,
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
  // The first page is drawn for that size.
  if (frame.maximized) frame.win.setState('maximized');
}

/** A new tab after the one shown, which stays on the screen until this one is ready. */
export function addTab(
  windows: OpenWindows,
  frame: Frame,
  pending?: Partial<PendingDocuments>,
  follows?: Tab,
  at = placeForNext(frame),
): Tab {
  const spare = follows ? null : windows.spare;
  const tab = spare?.tab ?? createTab(windows, follows);
  tab.pending = { ...NOTHING, ...pending };
  const name = nameOf(tab.pending);
  const { active } = (frame.active ? frame : windows.focused) ?? windows.frames[0] ?? frame;
  if (name) tab.errand = { name, from: active };
  setLocation(tab, locationOf(tab.pending));

  frame.tabs.splice(at, 0, tab);
  frame.win.add(tab.view);
  if (spare) {
    windows.spare = null;
    spare.take();
  }
  setTimeout(() => tabReady(windows, tab), LONGEST_UNSEEN).unref();
  if (frame.active) tab.awaited = true;
  else activate(windows, frame, tab);
  refresh(windows);
  return tab;
}

const NOTHING: PendingDocuments = { paths: [], documents: [], commands: [] };

const nameOf = ({ returning, paths: [path], documents: [files] }: PendingDocuments) =>
  returning?.name ?? (path === undefined ? files?.[0]?.name : fileName(path));

/** Several files make a document of their own. */
const locationOf = ({ returning, paths: [path], documents: [files = []] }: PendingDocuments) =>
  returning ? returning.location : (path ?? (files.length === 1 ? files[0]?.location : undefined));

/** After the tab shown, and after those that are to come in its place. */
export function placeForNext({ tabs, active }: Frame) {
  let at = active ? tabs.indexOf(active) + 1 : 0;
  while (tabs[at]?.awaited) at++;
  return at;
}

/** In no window yet. */
function createTab(windows: OpenWindows, follows?: Tab): Tab {
  const view = windows.shell.createView();
  const tab: Tab = {
    id: ++windows.count.tabs,
    view,
    title: '',
    dirty: false,
    hasDoc: false,
    page: 'loading',
    shown: false,
    ready: false,
    awaited: false,
    guard: { failure: freshFailureState() },
    pending: NOTHING,
    follows,
    copy: follows && 1 + Math.max(1, ...followersOf(windows, follows).map(({ tab }) => tab.copy ?? 1)),
  };
  windows.setupSpellcheck(view);
  watchInterface(windows, tab);
  view.onClosed(() => {
    if (windows.spare?.tab === tab) windows.spare = null;
    const holder = frameOf(windows, tab);
    // Whatever the program closes has left its window before.
    if (holder && !bringBack(windows, holder, tab)) removeTab(windows, holder, tab);
    tabGone(windows, tab);
    windows.documentLost.emit(view);
    tellNotOpened(windows);
  });
  loadGuarded(windows, tab);
  return tab;
}

/**
 * The browser has closed a page by itself, as it does with all of them when its user uninstalls the app that they are
 * for it. Another one takes its place, with its document. False for one that may go.
 */
function bringBack(windows: OpenWindows, frame: Frame, lost: Tab) {
  const { follows, shown, returns = 0, view, hasDoc, title, location, dirty } = lost;
  if (follows || !frame.win.alive || windows.shell.ending || (!shown && returns >= MOST_RETURNS)) return false;
  logError({ level: 'AVERT', source: `onglet ${lost.id}`, message: 'Page fermée par le navigateur : rouverte' });
  // The spare page has gone too, or is about to.
  windows.spare?.tab.view.close();
  const at = frame.tabs.indexOf(lost);
  frame.tabs.splice(at, 1);
  if (frame.active === lost) frame.active = null;
  const returning = hasDoc && { name: title, location, dirty };
  const tab = addTab(windows, frame, { ...unopened(lost), ...(returning && { returning }) }, undefined, at);
  tab.awaited = false;
  tab.returns = shown ? 0 : returns + 1;
  windows.pageReplaced.emit(view, tab.view);
  return true;
}

/** Half of the time that a new tab needs goes into its page: the next one has it ready. */
export function prepareSpare(windows: OpenWindows) {
  if (!windows.shell.hidesWindows) return;
  setTimeout(() => {
    const tabs = allTabs(windows);
    if (windows.spare || !tabs.length || tabs.some(({ tab }) => !tab.ready)) return;
    let take = () => {};
    const taken = new Promise<void>(resolve => {
      take = resolve;
    });
    windows.spare = { tab: createTab(windows), taken, take };
  }, SPARE_AFTER).unref();
}
