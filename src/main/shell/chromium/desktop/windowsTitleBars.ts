import { Signal } from '../../../../shared/signal';
import type { Point } from '../../shell';
import {
  askForPaint,
  contentOf,
  createPatch,
  destroyWindow,
  findChild,
  getKeyState,
  getWindow,
  isMaximized,
  isMinimized,
  isOnTop,
  isVisible,
  type Message,
  paintWindow,
  pointer,
  postMessage,
  registerPatch,
  setForegroundWindow,
  setWindowPos,
} from './user32';
import type { TitleBar } from './windowArranger';

/** The page, in the browser's window. */
const PAGE_CLASS = 'Chrome_RenderWidgetHostHWND';
/** In pixels of the page. What is left of the browser's buttons is the one of its menu. */
const CAPTION_BUTTONS = 3 * 46;
/** The title bars of our pages reach further down than the browser's buttons. */
const BELOW_BUTTONS = 8;
const RESIZE_EDGE = 4;

const GW_HWNDPREV = 3;
const HWND_TOP = 0;
const HWND_TOPMOST = -1;
const SWP_NOSIZE = 1;
const SWP_NOMOVE = 2;
const SWP_NOZORDER = 4;
const SWP_NOACTIVATE = 0x10;
const SWP_SHOWWINDOW = 0x40;
const SWP_HIDEWINDOW = 0x80;
const PLACE = SWP_NOACTIVATE | SWP_SHOWWINDOW;
const HIDE = SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_HIDEWINDOW;
const WM_PAINT = 0xf;
const WM_CANCELMODE = 0x1f;
const WM_NCLBUTTONDOWN = 0xa1;
const WM_NCLBUTTONDBLCLK = 0xa3;
const WM_LBUTTONDOWN = 0x201;
const WM_LBUTTONDBLCLK = 0x203;
const WM_RBUTTONUP = 0x205;
const HTCAPTION = 2;
const VK_SPACE = 0x20;

/** What the mouse does to a cover happens to the title bar. */
const PASSED_ON = new Map([
  [WM_LBUTTONDOWN, WM_NCLBUTTONDOWN],
  [WM_LBUTTONDBLCLK, WM_NCLBUTTONDBLCLK],
]);

/**
 * Keeps the two menus from the user that the browser has in each title bar. Its button is covered by a small window of
 * ours that looks like the bare title bar; the menu of a right click is closed as it opens, and the page told instead.
 */
export class WindowsTitleBars {
  readonly #bars = new Map<number, TitleBar>();
  /** By the window that they belong to. */
  readonly #covers = new Map<number, number>();
  readonly #rightClicked = new Signal<[handle: number, at: Point]>();
  readonly onRightClicked = this.#rightClicked.on;

  constructor() {
    registerPatch();
    const trial = createPatch(0);
    if (!trial) throw new Error('There is no desktop.');
    destroyWindow(trial);
  }

  change(handle: number, bar: TitleBar | null) {
    if (bar) this.#bars.set(handle, bar);
    else this.#bars.delete(handle);
    const cover = this.#covers.get(handle);
    if (cover) askForPaint(cover);
    this.follow(handle);
  }

  /** The window was moved, resized, shown or hidden: Windows does none of it to what it owns. */
  follow(handle: number) {
    const bar = this.#bars.get(handle);
    const width = bar ? bar.buttons - CAPTION_BUTTONS : 0;
    if (!bar || width <= 0 || !isVisible(handle)) {
      const cover = this.#covers.get(handle);
      if (cover) setWindowPos(cover, 0, 0, 0, 0, 0, HIDE);
      return;
    }
    // In the task bar it has no place, and the cover goes there with it.
    if (isMinimized(handle)) return;
    const { right, top } = this.#pageOf(handle);
    const pixels = (length: number) => Math.round(length * bar.scale);
    // By its first lines a window is resized.
    const edge = isMaximized(handle) ? 0 : pixels(RESIZE_EDGE);
    const left = right - pixels(bar.buttons);
    const cover = this.#coverOf(handle);
    // Right above its window, and below the dialogs of that.
    const above = nextAbove(handle);
    const after = above || (isOnTop(handle) ? HWND_TOPMOST : HWND_TOP);
    const how = above === cover ? PLACE | SWP_NOZORDER : PLACE;
    setWindowPos(cover, after, left, top + edge, pixels(width), pixels(bar.height) - edge, how);
  }

  forget(handle: number) {
    this.#bars.delete(handle);
    destroyWindow(this.#covers.get(handle) ?? 0);
    this.#covers.delete(handle);
  }

  /** For a message to one of the covers. */
  take({ window, message, at }: Message) {
    const [handle] = [...this.#covers].find(([, cover]) => cover === window) ?? [];
    const bar = handle && this.#bars.get(handle);
    if (!bar) return;
    if (message === WM_PAINT) paintWindow(window, bar.color);
    if (message === WM_RBUTTONUP) this.#tellRightClick(handle, bar, at);
    const forBar = PASSED_ON.get(message);
    if (forBar === undefined) return;
    setForegroundWindow(handle);
    postMessage(handle, forBar, HTCAPTION, ((at.y & 0xffff) << 16) | (at.x & 0xffff));
  }

  /** Alt and Space open the same menu, for those who move windows by the keyboard. */
  menuOpened(handle: number) {
    const bar = this.#bars.get(handle);
    const at = pointer();
    if (!bar || getKeyState(VK_SPACE) < 0 || !this.#isOnBar(handle, bar, at)) return;
    postMessage(handle, WM_CANCELMODE, 0, 0);
    this.#tellRightClick(handle, bar, at);
  }

  #isOnBar(handle: number, { height, scale }: TitleBar, { x, y }: Point) {
    const { left, top, right } = this.#pageOf(handle);
    return x >= left && x < right && y >= top && y < top + (height + BELOW_BUTTONS) * scale;
  }

  #tellRightClick(handle: number, { scale }: TitleBar, { x, y }: Point) {
    const { left, top } = this.#pageOf(handle);
    this.#rightClicked.emit(handle, { x: (x - left) / scale, y: (y - top) / scale });
  }

  #pageOf(handle: number) {
    return contentOf(findChild(handle, 0, PAGE_CLASS, null) || handle);
  }

  #coverOf(handle: number) {
    const cover = this.#covers.get(handle) ?? createPatch(handle);
    this.#covers.set(handle, cover);
    return cover;
  }
}

function nextAbove(handle: number): number {
  const above = getWindow(handle, GW_HWNDPREV);
  return above && !isVisible(above) ? nextAbove(above) : above;
}
