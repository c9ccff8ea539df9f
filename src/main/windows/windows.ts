import type { DesktopEvent, DesktopEventValues } from '../../bridge/contract';
import { Signal } from '../../shared/signal';
import { tellPage } from '../shell/serve';
import type { ShellWindow, View } from '../shell/shell';
import { arrangeWindows } from './arrangeWindows';
import { closeAll, closeTab } from './closing';
import { forgetDocument, setTabState } from './documentState';
import { isFollower, refuseFollower } from './followers';
import { followHandlers } from './followHandlers';
import { documentHandlers, tabHandlers, windowHandlers } from './handlers';
import { keepCopies } from './keepChanges';
import { detachTab, moveTab } from './moves';
import { openBesides, openFileHandlers, pathInPage } from './openFiles';
import { addTab, createFrame, newFrame } from './opening';
import { allTabs, type OpenWindows, primaryTab, type WindowNeeds } from './records';
import {
  broadcastCommand,
  openDocument,
  openElsewhere,
  openFromExplorer,
  sendCommand,
  sendCommandTo,
  takePending,
} from './routing';
import {
  activate,
  release,
  removeTab,
  revealFor,
  showTab,
  whenDocumentShown,
  whenOffered,
  whenVisible,
} from './showing';
import { refresh, stateOf } from './strip';
import { DEFAULT_COLORS, setTitleColors } from './titleColors';

export type Windows = ReturnType<typeof createWindows>;

/** The document windows, their tabs, and the ways of documents and commands to them. */
export function createWindows(needs: WindowNeeds) {
  const windows: OpenWindows = {
    ...needs,
    frames: [],
    focused: null,
    spare: null,
    notOpened: [],
    primary: null,
    colors: needs.startupPrefs.read().couleurs ?? DEFAULT_COLORS,
    count: { frames: 0, tabs: 0 },
    lastClosed: new Signal(),
    documentLost: new Signal(),
    documentAbandoned: new Signal(),
    pageReplaced: new Signal(),
    copiesOffered: new Signal(),
    documentShown: new Signal(),
  };
  const bound =
    <Values extends unknown[], Answer>(run: (windows: OpenWindows, ...values: Values) => Answer) =>
    (...values: Values) =>
      run(windows, ...values);

  return {
    createFrame: bound(createFrame),
    newFrame: bound(newFrame),
    release: bound(release),
    revealFor: bound(revealFor),
    addTab: bound(addTab),
    activate: bound(activate),
    showTab: bound(showTab),
    closeTab: bound(closeTab),
    removeTab: bound(removeTab),
    closeAll: bound(closeAll),
    keepCopies: bound(keepCopies),

    refresh: bound(refresh),
    stateOf: bound(stateOf),
    setTabState: bound(setTabState),
    forgetDocument: bound(forgetDocument),

    moveTab: bound(moveTab),
    detachTab: bound(detachTab),
    arrangeWindows: bound(arrangeWindows),
    setTitleColors: bound(setTitleColors),
    currentColors: () => windows.colors,

    takePending: bound(takePending),
    openFromExplorer: bound(openFromExplorer),
    openDocument: bound(openDocument),
    openElsewhere: bound(openElsewhere),
    sendCommand: bound(sendCommand),
    sendCommandTo: bound(sendCommandTo),
    broadcastCommand: bound(broadcastCommand),

    windowCount: () => windows.frames.length,
    /** The owner of every dialog that a page asks for. */
    windowOf: ({ window }: View) => (window?.alive ? window : null),
    firstContents: (win: ShellWindow) => windows.frames.find(frame => frame.win === win)?.tabs[0]?.view ?? null,
    /** Settles too when it closes without having been seen. */
    async whenShown(win: ShellWindow) {
      const frame = windows.frames.find(each => each.win === win);
      if (frame) await whenVisible(frame);
    },
    whenOffered: bound(whenOffered),
    whenDocumentShown: bound(whenDocumentShown),
    primaryPage: () => primaryTab(windows)?.view,
    tabPages: () => allTabs(windows).map(({ tab }) => tab.view),
    isFollower: bound(isFollower),
    refuseFollower: bound(refuseFollower),
    openBesides: bound(openBesides),
    pathInPage: bound(pathInPage),
    tellPages<Name extends DesktopEvent>(name: Name, ...values: DesktopEventValues<Name>) {
      const tabs = [...allTabs(windows).map(({ tab }) => tab), ...(windows.spare ? [windows.spare.tab] : [])];
      for (const { view } of tabs) tellPage(view, name, ...values);
    },
    onLastClosed: windows.lastClosed.on,

    onDocumentLost: windows.documentLost.on,
    onDocumentAbandoned: windows.documentAbandoned.on,
    onPageReplaced: windows.pageReplaced.on,

    followHandlers: followHandlers(windows),
    tabHandlers: tabHandlers(windows),
    documentHandlers: { ...documentHandlers(windows), ...openFileHandlers(windows) },
    windowHandlers: windowHandlers(windows),
  };
}
