import type { DocumentToOpen } from './documents';
import { type Argument, event, flag, given, listOf, message, path, request, text } from './member';

/** What a window's tab strip shows. */
export interface TabsState {
  tabs: {
    id: number;
    title: string;
    /** Where another document has the same title: the end of the folder that tells it from that. */
    folder?: string;
    dirty: boolean;
    hasDoc: boolean;
    isInBatch?: boolean;
    active: boolean;
  }[];
  /** Every document window; `current` is the one that the state is made for. */
  windows: { id: number; title: string; tabCount: number; current: boolean }[];
}
/** Where a dragged tab was let go. */
export interface TabDrop {
  /** On the screen; absent when no page of the program got the drop. */
  x?: number;
  y?: number;
  /** Where the pointer was in the page when the drag began. */
  offsetX: number;
  offsetY: number;
}
export type Arrangement = 'cascade' | 'tileH' | 'tileV';
/**
 * What a page does with its changes before its tab goes: what stands in a field joins the document, all is saved, or a
 * recovery copy stays for the next start.
 */
export type KeepChanges = 'join' | 'save' | 'copy';

/** The document was redacted, with changes that are still unsaved or in its file, and never cleaned; null for any other. */
export type Uncleaned = 'unsaved' | 'saved' | null;
const uncleaned: Argument<Uncleaned> = value => (value === 'unsaved' || value === 'saved' ? value : null);

export const tabMembers = {
  /** documents, "windows" or "tabs" */
  openElsewhere: request(given<DocumentToOpen[]>(), given<'windows' | 'tabs'>()).answers<void>(),
  /** paths of PDF files, "windows" or "tabs" */
  openPathsElsewhere: request(listOf(path), given<'windows' | 'tabs'>()).answers<void>(),
  /** The page has something to show: a document, the start page or a question. A new tab is not seen before. */
  tabReady: message(),
  /** Nothing has opened of what the tab was made for. */
  openedNothing: message(),
  /** A sentence about each file that could not be opened. */
  notOpened: message(listOf(text(1000), 1000)),
  /** The tab that converts what arrives in the watched folder comes forward with its tasks. */
  showWatchTasks: message(),
  tabsList: request().answers<TabsState>(),
  onTabsChanged: event(given<TabsState>()),
  /** tab id */
  activateTab: message(given<number>()),
  /** tab id */
  closeTab: message(given<number>()),
  /** Asks as for any tab that closes. True when the tab stays, as the last one does, and the page is to empty it. */
  closeDocument: request().answers<boolean>(),
  /** Whether its user is to be asked about cleaning the document before it closes. */
  setUncleaned: message(uncleaned),
  /** Whether it works on files that would be left undone if it closed. */
  setInBatch: message(flag),
  onKeepChanges: event(given<KeepChanges>()),
  /** what was wanted, whether nothing would be lost now */
  changesKept: message(given<KeepChanges>(), flag),
  /** +1 or -1 */
  cycleTab: message(given<number>()),
  /** tab id, position in this window's strip */
  attachTab: message(given<number>(), given<number>()),
  /** tab id, window id */
  moveTabToWindow: message(given<number>(), given<number>()),
  /** tab id, drop; without one it comes from the tab's menu */
  detachTab: message(given<number>(), given<TabDrop | undefined>()),
  /** tab id */
  tabSideBySide: message(given<number>()),
  arrangeWindows: message(given<Arrangement>()),
  closeAllTabs: message(),
  /** How many other tabs were told. */
  applyRedactionsElsewhere: request().answers<number>(),
  /** The primary tab alone offers updates and runs the watched folders. */
  isPrimaryTab: request().answers<boolean>(),
};
