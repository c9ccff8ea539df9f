import type { DocumentToOpen, documentMembers } from '../../bridge/documents';
import type { Arrangement, TabDrop, tabMembers } from '../../bridge/tabs';
import type { windowMembers } from '../../bridge/window';
import { createQueue } from '../../shared/queue';
import type { PageHandlers } from '../shell/serve';
import type { View } from '../shell/shell';
import { userName } from '../system/userName';
import { arrangeWindows } from './arrangeWindows';
import { openedNothing, tabReady } from './arrivals';
import { closeAllTabs } from './closeAllTabs';
import { closeAll, closeDocument, closeTab } from './closing';
import { setTabState } from './documentState';
import { centerWindow, fitWindow } from './fitWindow';
import { interfaceFailed, interfaceShown, retryInterface } from './guard';
import { attachTab, cycleTab, detachTab, moveTabToWindow, tabSideBySide } from './moves';
import { notOpened } from './notOpened';
import { prepareSpare } from './opening';
import { type OpenWindows, ownerOf, primaryTab, tabOf } from './records';
import {
  broadcastCommand,
  initialDocuments,
  openDocumentsBesides,
  openElsewhere,
  sendCommandTo,
  whenTaken,
} from './routing';
import { goToTab, showWanted, whenVisible } from './showing';
import { refresh, stateOf } from './strip';
import { setTitleColors } from './titleColors';

export function tabHandlers(windows: OpenWindows): PageHandlers<typeof tabMembers> {
  /** A page may show and close the tabs of its own window only. */
  const own = (page: View, id: unknown) => {
    const frame = ownerOf(windows, page)?.frame;
    const tab = frame?.tabs.find(each => each.id === id);
    return frame && tab && { frame, tab };
  };
  return {
    tabReady({ view }) {
      const tab = ownerOf(windows, view)?.tab;
      if (tab) tabReady(windows, tab);
      prepareSpare(windows);
    },
    openedNothing({ view }) {
      const tab = ownerOf(windows, view)?.tab;
      if (tab) openedNothing(windows, tab);
    },
    notOpened: (_caller, sentences) => notOpened(windows, sentences),
    tabsList({ view }) {
      const found = ownerOf(windows, view);
      return found ? stateOf(windows, found.frame, found.tab) : { tabs: [], windows: [] };
    },
    activateTab({ view }, id) {
      const found = own(view, id);
      if (found) goToTab(windows, found.frame, found.tab);
    },
    async closeTab({ view }, id) {
      const found = own(view, id);
      if (found) await closeTab(windows, found.frame, found.tab);
    },
    async closeDocument({ view }) {
      const found = ownerOf(windows, view);
      return !!found && closeDocument(windows, found);
    },
    changesKept({ view }, how, kept) {
      const keeping = ownerOf(windows, view)?.tab.keeping;
      if (keeping && keeping.how === how) keeping.end(kept);
    },
    setUncleaned({ view }, uncleaned) {
      const tab = ownerOf(windows, view)?.tab;
      if (tab) tab.uncleaned = uncleaned;
    },
    setInBatch({ view }, isInBatch) {
      const tab = ownerOf(windows, view)?.tab;
      if (tab) tab.isInBatch = isInBatch;
      refresh(windows);
    },
    closeAllTabs: ({ view }) => closeAllTabs(windows, view),
    cycleTab: ({ view }, step) => cycleTab(windows, view, Number(step) < 0 ? -1 : 1),
    attachTab: ({ view }, id, index) => attachTab(windows, view, Number(id), Number(index)),
    moveTabToWindow: (_caller, id, windowId) => moveTabToWindow(windows, Number(id), Number(windowId)),
    detachTab: ({ view }, id, drop) => detachTab(windows, view, Number(id), tabDrop(drop)),
    tabSideBySide: (_caller, id) => tabSideBySide(windows, Number(id)),
    arrangeWindows: async ({ view }, mode) => {
      if (isArrangement(mode)) await arrangeWindows(windows, view, mode);
    },
    openElsewhere: ({ view }, documents, mode) =>
      openElsewhere(
        windows,
        view,
        documentList(documents).map(document => ({ documents: [document] })),
        mode === 'windows' ? mode : 'tabs',
      ),
    openPathsElsewhere: ({ view }, paths, mode) =>
      openElsewhere(
        windows,
        view,
        paths.map(path => ({ paths: [path] })),
        mode === 'windows' ? mode : 'tabs',
      ),
    applyRedactionsElsewhere: ({ view }) => broadcastCommand(windows, view, 'applyRedactionsQuiet'),
    async showWatchTasks() {
      const page = primaryTab(windows)?.view;
      if (page) await sendCommandTo(windows, page, 'watchTasks');
    },
    async isPrimaryTab({ view }) {
      await whenTaken(windows, view);
      return primaryTab(windows)?.view === view;
    },
  };
}

export const documentHandlers = (windows: OpenWindows): PageHandlers<typeof documentMembers> => ({
  initialDocuments: ({ view }) => initialDocuments(windows, view),
  interruptedDocument({ view }) {
    const tab = ownerOf(windows, view)?.tab;
    const interrupted = tab?.interrupted ?? null;
    if (tab) tab.interrupted = undefined;
    return interrupted;
  },
  copiesOffered({ view }) {
    const tab = ownerOf(windows, view)?.tab;
    if (tab?.lost) {
      tab.lost = undefined;
      refresh(windows);
    }
    windows.copiesOffered.emit(view);
  },
  openDocuments: ({ view }) => openDocumentsBesides(windows, view),
  interfaceReady({ view }) {
    const tab = tabOf(windows, view);
    if (!tab) return;
    interfaceShown(tab);
    showWanted(windows, tab);
  },
  /** A page that has been shown goes on in spite of an error. */
  interfaceFailed({ view }, reason) {
    const tab = tabOf(windows, view);
    if (tab && !tab.shown) interfaceFailed(windows, tab, reason.slice(0, 500));
  },
  retryInterface({ view }) {
    const tab = ownerOf(windows, view)?.tab;
    if (tab) retryInterface(windows, tab);
  },
  setDirty: ({ view }, dirty, title, hasDoc, location) =>
    setTabState(windows, view, {
      dirty: Boolean(dirty),
      title: String(title ?? ''),
      hasDoc: Boolean(hasDoc),
      location: typeof location === 'string' ? location : undefined,
    }),
});

export function windowHandlers(windows: OpenWindows): PageHandlers<typeof windowMembers> {
  // A page asks to fit and to centre at once: the second counts from what the first has left.
  const inTurn = createQueue();
  return {
    closeWindow: async () => void (await closeAll(windows)),
    setAlwaysOnTop: ({ view }, on) => ownerOf(windows, view)?.frame.win.setAlwaysOnTop(on),
    async fitWindow({ view }, wider, higher) {
      if (isFiniteNumber(wider) && isFiniteNumber(higher)) await inTurn(() => fitWindow(windows, view, wider, higher));
    },
    centerWindow: ({ view }) => inTurn(() => centerWindow(windows, view)),
    async windowShown({ view }) {
      const found = ownerOf(windows, view);
      if (found) await whenVisible(found.frame);
    },
    setTheme(_caller, theme, colors) {
      if (theme === 'system' || theme === 'light' || theme === 'dark') windows.shell.setColorScheme(theme);
      setTitleColors(windows, colors);
    },
    printEnded: () => windows.shell.printEnded(),
    userName,
  };
}

const isArrangement = (mode: unknown): mode is Arrangement =>
  mode === 'cascade' || mode === 'tileH' || mode === 'tileV';

const documentList = (value: unknown): DocumentToOpen[] =>
  Array.isArray(value) ? value.filter(files => Array.isArray(files) && files.length) : [];

function tabDrop(value: unknown): TabDrop | undefined {
  if (typeof value !== 'object' || value === null) return undefined;
  const { x, y, offsetX, offsetY } = value as Record<string, unknown>;
  const offset = { offsetX: isFiniteNumber(offsetX) ? offsetX : 0, offsetY: isFiniteNumber(offsetY) ? offsetY : 0 };
  return isFiniteNumber(x) && isFiniteNumber(y) ? { x, y, ...offset } : offset;
}

const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);
