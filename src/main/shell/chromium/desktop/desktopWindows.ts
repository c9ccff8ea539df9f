import { Signal } from '../../../../shared/signal';
import { isProgramFile } from '../../../programFile';
import { letOthersToFront } from '../../../system/windows/foreground';
import {
  animate,
  classOf,
  countPixelsOfScreen,
  foregroundWindow,
  getWindow,
  getWindowLong,
  isOnTop,
  isVisible,
  listenTo,
  setWindowLong,
  setWindowPos,
  setWindowText,
  showWindow,
  takeMessages,
  titleOf,
  windowsOf,
} from './user32';
import type { WindowArranger, WindowLook } from './windowArranger';
import { WindowsTitleBars } from './windowsTitleBars';

interface PageWindow {
  title: string;
  /** Whether it may be on the screen. */
  wanted: boolean;
  /** Whether it has been there, and the taskbar knows whose it is. */
  isKnown?: boolean;
}

/** Of every window of the browser, together with a number. */
const BROWSER_CLASS = 'Chrome_WidgetWin_';
/** A longer one could not be read back whole, and would be written again and again. */
const LONGEST_TITLE = 1000;

const BROUGHT_FORWARD = 0x3;
const MENU_OPENED = 0x4;
const DESTROYED = 0x8001;
const SHOWN = 0x8002;
const HIDDEN = 0x8003;
const MOVED = 0x800b;
const RENAMED = 0x800c;
const HEARD = [
  [BROUGHT_FORWARD, MENU_OPENED],
  [DESTROYED, HIDDEN],
  [MOVED, RENAMED],
] as const;

const SW_HIDE = 0;
const SW_SHOWMAXIMIZED = 3;
const SW_SHOW = 5;
const SW_SHOWNA = 8;
const GW_HWNDPREV = 3;
const GW_OWNER = 4;
const GWL_STYLE = -16;
const GWLP_HWNDPARENT = -8;
const WS_MAXIMIZE = 0x1000000;
const WS_MINIMIZE = 0x20000000;
const WS_POPUP = 0x80000000;
const HWND_TOP = 0;
const HWND_TOPMOST = -1;
const HWND_NOTOPMOST = -2;
const SWP_NOSIZE = 1;
const SWP_NOMOVE = 2;
const SWP_NOACTIVATE = 0x10;
const SWP_ASYNCWINDOWPOS = 0x4000;
const AS_IT_IS = SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_ASYNCWINDOWPOS;

const belongsOnTop = ({ alwaysOnTop, owner }: WindowLook) => alwaysOnTop || (owner !== null && isOnTop(owner));

/** Without the keyboard, at most to right below the other window. */
function lift(handle: number, look: WindowLook, below = HWND_TOP) {
  const after = belongsOnTop(look) ? HWND_TOPMOST : isOnTop(handle) ? HWND_NOTOPMOST : below;
  setWindowPos(handle, after, 0, 0, 0, 0, AS_IT_IS);
}

/**
 * The arranger of Windows. It lives in a thread of its own that calls `listen` again and again: the browser owns the covers
 * of its title bars, and whoever has made them holds it up while he does anything else.
 */
export class DesktopWindows implements Omit<WindowArranger, 'pointer' | 'uncover' | 'close'> {
  readonly #pages = new Map<number, PageWindow>();
  readonly #titleBars = new WindowsTitleBars();
  readonly #moved = new Signal<[handle: number]>();
  readonly onMoved = this.#moved.on;
  readonly onTitleBarRightClicked = this.#titleBars.onRightClicked;
  #maker: number | undefined;
  #caught: ((handle: number | null) => void) | null = null;
  #news: [event: number, handle: number][] = [];

  constructor() {
    countPixelsOfScreen();
  }

  /** Waits for news of the windows. */
  listen() {
    takeMessages(message => this.#titleBars.take(message));
    for (const [event, handle] of this.#news.splice(0)) this.#follow(event, handle);
  }

  catchNext(maker: number | undefined, limitMs: number) {
    if (maker !== undefined && maker !== this.#maker) {
      this.#maker = maker;
      for (const events of HEARD) listenTo(maker, events, (...news) => this.#news.push(news));
      letOthersToFront();
      // On a busy computer the first may be there already.
      for (const handle of windowsOf(maker)) this.#news.push([SHOWN, handle]);
    }
    return new Promise<number | null>(resolve => {
      const giveUp = setTimeout(() => caught(null), limitMs).unref();
      const caught = (handle: number | null) => {
        clearTimeout(giveUp);
        if (this.#caught === caught) this.#caught = null;
        resolve(handle);
      };
      this.#caught = caught;
    });
  }

  show(handle: number, look: WindowLook, before: number | null) {
    const page = this.#pages.get(handle);
    if (page) page.wanted = true;
    if (page && !page.isKnown) {
      page.isKnown = true;
      // By now the browser has said the same of itself.
      if (isProgramFile) void tellTaskbar(handle);
    }
    this.change(handle, look);
    // The keyboard would go to another program with the tab that has it, and stay there.
    const takesKeyboard = !look.isQuiet && (before === null || before === foregroundWindow());
    lift(handle, look, before === null ? HWND_TOP : getWindow(before, GW_HWNDPREV));
    showWindow(handle, look.maximized ? SW_SHOWMAXIMIZED : takesKeyboard ? SW_SHOW : SW_SHOWNA);
  }

  hide(handle: number) {
    const page = this.#pages.get(handle);
    if (page) page.wanted = false;
    // Another tab has taken its place already.
    animate(handle, false);
    showWindow(handle, SW_HIDE);
  }

  change(handle: number, look: WindowLook) {
    const page = this.#pages.get(handle);
    const title = look.title.replaceAll('\0', '').slice(0, LONGEST_TITLE);
    if (page) page.title = title;
    setWindowText(handle, title);
    const owner = look.owner ?? 0;
    const hasNewOwner = getWindow(handle, GW_OWNER) !== owner;
    // An owned window stays above its owner, goes to the task bar with it and has no button there.
    if (hasNewOwner) setWindowLong(handle, GWLP_HWNDPARENT, owner);
    if (hasNewOwner || isOnTop(handle) !== belongsOnTop(look)) lift(handle, look);
  }

  coverMenus: WindowArranger['coverMenus'] = (handle, bar) => this.#titleBars.change(handle, bar);

  #follow(event: number, handle: number) {
    const page = this.#pages.get(handle);
    if (!page) {
      if (event === SHOWN && this.#caught && isNewWindow(handle)) this.#catch(handle);
      return;
    }
    if (event === MENU_OPENED) this.#titleBars.menuOpened(handle);
    // The browser writes a title of its own whenever the page's title changes.
    if (event === RENAMED && titleOf(handle) !== page.title) setWindowText(handle, page.title);
    if (event === DESTROYED) {
      this.#pages.delete(handle);
      this.#titleBars.forget(handle);
      return;
    }
    if (event === SHOWN) {
      if (page.wanted) animate(handle, true);
      else showWindow(handle, SW_HIDE);
    }
    if (event === HIDDEN && !page.wanted) makeNormal(handle);
    if (event === MOVED) this.#moved.emit(handle);
    this.#titleBars.follow(handle);
  }

  #catch(handle: number) {
    this.#pages.set(handle, { title: titleOf(handle), wanted: false });
    this.hide(handle);
    this.#caught?.(handle);
  }
}

/** Without it the program runs as well. */
const tellTaskbar = (handle: number) =>
  import('./taskbarButton').then(({ showAsProgram }) => showAsProgram(handle)).catch(() => {});

/** The browser can move a hidden window only in this state: from any other it would bring it to the screen first. */
const makeNormal = (handle: number) =>
  setWindowLong(handle, GWL_STYLE, getWindowLong(handle, GWL_STYLE) & ~(WS_MAXIMIZE | WS_MINIMIZE));

/** Menus and notices of the browser are pop-ups. */
const isNewWindow = (handle: number) =>
  isVisible(handle) &&
  getWindow(handle, GW_OWNER) === 0 &&
  (getWindowLong(handle, GWL_STYLE) & WS_POPUP) === 0 &&
  classOf(handle).startsWith(BROWSER_CLASS);
