import type { LookupAddress } from 'node:dns';
import type { FileFilter } from '../../bridge/files';
import type { Event } from '../../shared/signal';

/** What the core asks of the desktop. Nothing here names a browser: another implementation can take its place. */
export interface Shell {
  readonly dialogs: Dialogs;
  /** Answers the requests and takes the messages of that name, from any page. */
  handle(name: string, handler: PageHandler): void;
  /** The view's page opens in the background; what is asked of the view meanwhile waits. */
  createView(): View;
  /** Made hidden. */
  createWindow(ask: NewWindow): ShellWindow;
  /** The window that has the keyboard; null while another program has it. */
  readonly focusedWindow: ShellWindow | null;
  screens(): Promise<Screen[]>;
  pointer(): Promise<Point>;
  setColorScheme(scheme: 'system' | 'light' | 'dark'): void;
  /**
   * For a page whose print dialog has just closed. Settles when the system has the sheets; false when the user has
   * cancelled. A page or a program that ends meanwhile is out of sight at once, and ends only then.
   */
  printEnded(): Promise<boolean>;
  /** Prints to a PDF, unseen. `layout` gets the size of the page's content, or null when it can't be told. */
  printWebPage(page: WebPage, layout: (content: Size | null) => PrintedSheet): Promise<PrintedWebPage>;
  engine(): Promise<EngineFacts>;
  /** Whether a page that no window shows stays unseen; else it has a window of its own in the task bar. */
  readonly hidesWindows: boolean;
  /** Where the engine leaves a dump of each of its crashes. */
  readonly dumpFolder: string;
  /** The process of any page has ended; its view says the same by `onGone`. */
  readonly onPageGone: Event<[view: View, reason: string, code: number]>;
  /** The process that draws for all pages has ended; the shell starts another one. */
  readonly onGraphicsGone: Event<[clean: boolean]>;
  /**
   * The engine behind the views has ended, or can't start: every view is dead. One that ends while there is no window is
   * not told: the next view has another.
   */
  readonly onLost: Event<[reason: string]>;
  /** A window of any kind was made or has closed. */
  readonly onWindowsChanged: Event<[count: number]>;
  /** The desktop stops, or its engine is lost: whatever closes now stays closed. */
  readonly ending: boolean;
  stop(): Promise<void>;
}

/**
 * An address of the web or of a file, or a text without a place of its own, such as a mail. Of a text no script runs, and
 * nothing that it names is fetched.
 */
export type WebPage = WebContent & {
  /** For what comes after the page has loaded. */
  waitMs: number;
  /** For loading, and once more for printing. */
  limitMs: number;
  signal?: AbortSignal;
};
type WebContent = { html: string } | ({ address: string } & WebRules);
export interface WebRules {
  /** The page gets no network at all. */
  isOffline?: boolean;
  /** Or the address of what it gets in its place, which no page learns. */
  mayLoad(address: string): Promise<boolean | string>;
  /** The only places that the page may reach under this name; none where it is closed to the page. Fails if it is unknown. */
  findHost(host: string): Promise<LookupAddress[]>;
}

/** In inches. */
export interface PrintedSheet extends Size {
  scale: number;
  margins: { top: number; bottom: number; left: number; right: number };
}
export interface PrintedWebPage {
  pdf: Uint8Array;
  title: string;
  /** Absolute addresses, in the order of the page. */
  links: string[];
}

/** What draws the pages, for the journal and the support. */
export interface EngineFacts {
  /** The name and version of the engine. */
  product: string;
  /** The graphics cards, each in French. */
  devices: string[];
  renderer: string;
  /** How each of its uses of the graphics card stands, in its own words. */
  features: Record<string, string>;
}

export interface Point {
  x: number;
  y: number;
}
export interface Size {
  width: number;
  height: number;
}
export interface Rect extends Point, Size {}
export interface Screen {
  bounds: Rect;
  /** What the task bar leaves free. */
  workArea: Rect;
  primary: boolean;
  scale: number;
}

/** Only the message of an error reaches the page. The signal aborts when the page gives up or goes. */
// biome-ignore lint/suspicious/noExplicitAny: the contract's readers give the values their types
export type PageHandler = (from: View, signal: AbortSignal, ...values: any[]) => unknown;

/** A page of the program in a process of its own. It keeps its identity when it is reloaded and when it changes window. */
export interface View {
  /** From 1, never used again. */
  readonly id: number;
  /** False once the page is closed for good. A page whose process has ended can still be loaded again. */
  readonly alive: boolean;
  readonly window: ShellWindow | null;
  /** The address of the page shown, without what only the shell needs. */
  readonly address: string;
  /** Shows a page of the program, by its name. A failure is told by `onLoadFailed`. */
  load(page: string, query?: Readonly<Record<string, string>>): void;
  /** One-way message, kept until the page listens; messages arrive in the order sent. */
  tell(name: string, ...values: unknown[]): void;
  /** Shows a menu in the page, at the point of the last right-click. It goes when something else is clicked. */
  popUpMenu(items: readonly MenuItem[]): void;
  /** A standard edit action on the element that has the keyboard. */
  edit(action: EditAction): void;
  /** What the page's process uses; null when it can't be told. */
  processUse(): Promise<ProcessUse | null>;
  /** The script call stack, also while the page does not answer; empty when there is none. */
  callStack(limitMs: number): Promise<string>;
  /** Ends the page's process; `onGone` follows. */
  kill(): void;
  /** Closes the page without asking. */
  close(): void;
  readonly onLoaded: Event;
  readonly onLoadFailed: Event<[reason: string]>;
  readonly onGone: Event<[reason: string, code: number]>;
  readonly onUnresponsive: Event;
  readonly onResponsive: Event;
  readonly onEditMenu: Event<[target: EditTarget]>;
  readonly onClosed: Event;
}

export type EditAction = 'undo' | 'cut' | 'copy' | 'paste' | 'selectAll';
/** A right-click in a page. */
export interface EditTarget extends Point {
  /** False outside any field: the other answers are then false too. */
  editable: boolean;
  canUndo: boolean;
  canCut: boolean;
  canCopy: boolean;
  canPaste: boolean;
}
export type MenuItem = { label: string; enabled?: boolean; run(): void } | 'separator';
export interface ProcessUse {
  memoryBytes: number;
  cpuSeconds?: number;
}

export type WindowState = 'normal' | 'maximized' | 'minimized' | 'fullscreen';
export interface NewWindow {
  /** Without a place it gets one before it is seen. */
  bounds: Size & Partial<Point>;
  minimum?: Size;
  /** The window stays above this one and goes with it. */
  owner?: ShellWindow;
  /** It comes without the keyboard: its user is at work elsewhere. */
  isQuiet?: boolean;
}

/** A window of the screen, without content of its own: it shows one of its views. */
export interface ShellWindow {
  readonly id: number;
  /** False once it is closed. */
  readonly alive: boolean;
  readonly visible: boolean;
  /** The view comes with its page as it is, from whatever window had it. */
  add(view: View): void;
  remove(view: View): void;
  /** The view on the screen. */
  readonly shown: View | null;
  /** Shows this view in place of the one shown, with the keyboard when asked. */
  show(view: View, focus?: boolean): void;
  /** Puts the window on the screen. */
  reveal(state?: WindowState): void;
  /** To the front, with the keyboard; a minimised window is restored. */
  raise(): void;
  state(): Promise<WindowState>;
  setState(state: WindowState): void;
  bounds(): Promise<Rect>;
  /** Its bounds when it is neither maximised nor minimised nor full screen. */
  normalBounds(): Promise<Rect>;
  /** Takes the place, in the normal state. */
  place(bounds: Rect): void;
  setTitle(title: string): void;
  setColors(background: string, text: string): void;
  setAlwaysOnTop(on: boolean): void;
  /** While blocked, its pages take no input: a dialog is open above them. */
  setBlocked(blocked: boolean): void;
  /** The system's handle of the window in decimal, for dialogs of other programs. */
  handle(): string | null;
  /** Closes the window and its views without asking. */
  destroy(): void;
  /** The user asked to close it: nothing closes unless the core calls `destroy`. */
  readonly onCloseAsked: Event;
  readonly onClosed: Event;
  readonly onFocused: Event;
  readonly onResized: Event;
}

export interface MessageBox {
  kind: 'info' | 'warning' | 'error' | 'question';
  title: string;
  message: string;
  detail?: string;
  buttons: string[];
  /** The button that Enter presses, the first when absent. */
  main?: number;
  /** The answer to Escape and to the close button, the last button when absent. */
  cancel?: number;
  /** Closes the box in that way: there is nothing left to ask. */
  settled?: AbortSignal;
}
/** All are modal to their owner, while the core goes on. Without an owner they stand alone. */
export interface Dialogs {
  /** The number of the button pressed. */
  message(owner: ShellWindow | null, box: MessageBox): Promise<number>;
  /** Absolute paths; none when cancelled. */
  openFiles(owner: ShellWindow | null, ask: OpenFiles): Promise<string[]>;
  saveFile(owner: ShellWindow | null, ask: SaveFile): Promise<string | null>;
  /** A new folder may be made from it. */
  pickFolder(owner: ShellWindow | null, ask: PickFolder): Promise<string | null>;
}
export interface OpenFiles {
  title: string;
  folder?: string;
  filters: FileFilter[];
  several?: boolean;
}
export interface PickFolder {
  title: string;
  folder?: string;
  /** Whether the page may choose this folder by itself; else the user confirms what he has typed there before. */
  isOpenToPage?(folder: string): Promise<boolean>;
}
export interface SaveFile {
  title?: string;
  /** A name, or a path with its folder. */
  proposed: string;
  filters: FileFilter[];
}
