import type { DocumentToOpen, InterruptedDocument, PlatformFile } from '../../bridge/documents';
import type { ReadFile } from '../../bridge/files';
import type { ReportOrigin } from '../../bridge/journal';
import type { KeepChanges, Uncleaned } from '../../bridge/tabs';
import type { TitleColors } from '../../bridge/window';
import type { Signal } from '../../shared/signal';
import type { CrashWindow } from '../journal/crashWindow';
import type { Shell, ShellWindow, View } from '../shell/shell';
import type { StartupPrefsFile } from '../startupPrefs';
import type { FailureState } from './failureState';

/** A document window. It has no content of its own: it shows one of its tabs. */
export interface Frame {
  /** From 1, never used again. */
  readonly id: number;
  readonly win: ShellWindow;
  /** In the order of the tab strip. */
  readonly tabs: Tab[];
  /** The tab shown; null only until the first one comes. */
  active: Tab | null;
  /** The user has gone to it, and its page has drawn nothing yet. */
  wanted: Tab | null;
  /** Stays hidden until the start-up releases it. */
  held: boolean;
  /** At its first showing. */
  maximized: boolean;
  /** Settles once the window has its place on the screen. */
  placed: Promise<void>;
  readonly revealed: Signal;
  /** The user is closing it or a tab of it, and is asked about unsaved changes, or these are being saved. */
  asking: boolean;
}

/** A tab and the page that shows its document, in a process of its own. */
export interface Tab {
  /** From 1, never used again. */
  readonly id: number;
  readonly view: View;
  /** As its page reports it; means nothing without a document. */
  title: string;
  dirty: boolean;
  /** The document was redacted, and its user has not heard yet that it may still tell of that. */
  uncleaned?: Uncleaned;
  /** It works on a list of files. */
  isInBatch?: boolean;
  hasDoc: boolean;
  /** Absolute path of the document's file, or of the one that the page is opening. */
  location?: string | undefined;
  /** Where that leads, whatever the spelling and the links. */
  realPath?: string | undefined;
  page: 'loading' | 'started' | 'failed';
  /** The page has drawn its first screen. */
  shown: boolean;
  /** It has something to show. The tab before stays on the screen until then. */
  ready: boolean;
  /** It comes to the front once it is ready, unless the user goes elsewhere first. */
  awaited: boolean;
  /** What it was made for, until it has a document. */
  errand?: Errand | undefined;
  readonly guard: GuardState;
  /** How often the browser has closed its page before anything was seen of it. */
  returns?: number;
  /** Its page keeps its changes before it closes. */
  keeping?: Keeping | undefined;
  pending: PendingDocuments;
  /** Title of the document with which its page has failed, until that is back or its user has said what becomes of it. */
  lost?: string | undefined;
  /** What its page has to open again after a failure. */
  interrupted?: InterruptedDocument | undefined;
  /** A follow window shows the document of this tab. */
  readonly follows?: Tab | undefined;
  /** From 2, in a follow window. */
  readonly copy?: number | undefined;
}

interface Keeping {
  readonly how: KeepChanges;
  /** Null when the page can't answer. */
  end(kept: boolean | null): void;
}

export interface Errand {
  /** Of the file that it opens. */
  readonly name: string;
  /** Where the user was: he gets back there if nothing opens. */
  readonly from: Tab | null;
  /** What its page has taken, for the case that it fails before anything is open. */
  taken?: PendingDocuments;
}

/** A tab in no window, made ahead. Its page has loaded and waits to be told what to open. */
export interface Spare {
  readonly tab: Tab;
  readonly taken: Promise<void>;
  /** Settles `taken`. */
  take(): void;
}

export interface GuardState {
  failure: FailureState;
  /** Runs until the page says that it is shown. */
  watchdog?: NodeJS.Timeout;
  /** In milliseconds since 1970; absent while the page loads. */
  loadedAt?: number | undefined;
  /** While the page does not answer, until `over`; `onDialog` when it only waits for the system's print dialog. */
  hang?: { at: number; onDialog: boolean; detail: string; over: AbortController };
  /** What follows once the process that the guard is ending has ended. */
  afterKill?(): void;
  /** A box about this tab is open. */
  asking?: boolean;
}

/** What waits for a page until it asks. */
export interface PendingDocuments {
  /** Files, read when the page asks. */
  readonly paths: readonly string[];
  readonly documents: readonly DocumentToOpen[];
  readonly commands: readonly string[];
  readonly returning?: ReturningDocument;
}

/** The browser has closed its page by itself. */
export interface ReturningDocument {
  readonly name: string;
  /** Absolute path; absent for one that was never saved. */
  readonly location: string | undefined;
  readonly dirty: boolean;
}

export interface WindowNeeds {
  readonly shell: Shell;
  /** Fails with a sentence for the user. */
  readonly readPdf: (path: string) => Promise<ReadFile>;
  /** Whether a page is drawing sheets for a printer, which are lost when it closes. */
  readonly isPrinting: (page: View) => boolean;
  /** The document of which the page holds a recovery copy. */
  readonly copyOf: (page: View) => Promise<PlatformFile | undefined>;
  /** Gives the input fields of a new tab their menu. */
  readonly setupSpellcheck: (view: View) => void;
  readonly startupPrefs: StartupPrefsFile;
  /** The pages open with the default display, for this launch only. */
  readonly safeMode: boolean;
  readonly crashes: Pick<CrashWindow, 'recordCrash' | 'notifyWhenReady'>;
  readonly saveReport: (owner: ShellWindow, origin: ReportOrigin) => Promise<unknown>;
  /** Asks every window to close, and starts the program anew if all do. */
  readonly relaunch: () => Promise<unknown>;
}

/**
 * The open document windows and what they share. The records change at once, without waiting for the desktop:
 * so two operations never leave the tabs in an order that nobody asked for.
 */
export interface OpenWindows extends WindowNeeds {
  /** In the order of their creation. */
  readonly frames: Frame[];
  /** The window that had the keyboard last. */
  focused: Frame | null;
  spare: Spare | null;
  /** Sentences about files, for the next box that tells of them. */
  notOpened: string[];
  /** While that box is open. */
  telling?: Promise<void> | undefined;
  /** See `primaryTab`. */
  primary: Tab | null;
  colors: TitleColors;
  readonly count: { frames: number; tabs: number };
  readonly lastClosed: Signal;
  /** A page no longer has its document: against the user's will, or with his consent. */
  readonly documentLost: Signal<[page: View]>;
  readonly documentAbandoned: Signal<[page: View]>;
  /** Another page takes the place of one that the browser has closed. */
  readonly pageReplaced: Signal<[page: View, by: View]>;
  readonly copiesOffered: Signal<[page: View]>;
  /** Also when the page reports its document again. */
  readonly documentShown: Signal<[page: View]>;
}

/** The one that the user sees. */
export const frontFrame = ({ focused, frames }: OpenWindows) => focused ?? frames.at(-1);

export interface TabPlace {
  frame: Frame;
  tab: Tab;
}

export const allTabs = ({ frames }: OpenWindows): TabPlace[] =>
  frames.flatMap(frame => frame.tabs.map(tab => ({ frame, tab })));

export const findTab = (windows: OpenWindows, id: unknown) => allTabs(windows).find(({ tab }) => tab.id === id);

/** Nothing for a page that is not a tab's. */
export const ownerOf = (windows: OpenWindows, page: View) => allTabs(windows).find(({ tab }) => tab.view === page);

/**
 * The tab whose page offers updates and runs the watched folders. When it closes or fails, the first of the others
 * takes over.
 */
export function primaryTab(windows: OpenWindows) {
  const { primary } = windows;
  if (!primary || primary.page === 'failed' || !frameOf(windows, primary)) {
    const able = allTabs(windows).find(({ tab }) => !tab.follows && tab.page !== 'failed');
    windows.primary = able?.tab ?? null;
  }
  return windows.primary;
}

/** The tab of a page, be it the spare one. */
export const tabOf = (windows: OpenWindows, page: View) =>
  windows.spare?.tab.view === page ? windows.spare.tab : ownerOf(windows, page)?.tab;

export const frameOf = ({ frames }: OpenWindows, tab: Tab) => frames.find(frame => frame.tabs.includes(tab));

export const followersOf = (windows: OpenWindows, tab: Tab) =>
  allTabs(windows).filter(({ tab: other }) => other.follows === tab);

/** The window shows nothing but documents of another one. */
export const dependsOn = (frame: Frame, on: Frame) =>
  frame.tabs.length > 0 && frame.tabs.every(({ follows }) => follows && on.tabs.includes(follows));

/** The window goes by itself once the documents that it follows are closed. */
export const onlyFollowers = (frame: Frame) =>
  frame.tabs.length > 0 && frame.tabs.every(({ follows }) => follows?.view.alive);
