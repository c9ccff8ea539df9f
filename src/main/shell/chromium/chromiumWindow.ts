import { createQueue } from '../../../shared/queue';
import { Signal } from '../../../shared/signal';
import type { NewWindow, Point, Rect, ShellWindow, Size, View, WindowState } from '../shell';
import type { ChromiumView } from './chromiumView';
import type { WindowLook } from './desktop/windowArranger';
import { type AppWindow, isNear, isSameRect } from './pages/appWindow';
import type { PageNews } from './pages/pageScript';
import { unattended } from './protocol/unattended';

/** In ms, after the last change of size. */
const RESIZE_END = 250;

/** What the user is at: the window that has the keyboard, and the point of the screen where he last clicked or dropped. */
export interface Attention {
  window: ChromiumWindow | null;
  pointer: Point;
}

/**
 * Each of its views has an app window of its own: the one shown stands on the screen and the others are hidden. What
 * is asked of the window is done in that order, and a switch goes straight to the view wanted last.
 */
export class ChromiumWindow implements ShellWindow {
  alive = true;
  visible = false;
  readonly #inTurn = createQueue();
  readonly #views = new Set<ChromiumView>();
  readonly #minimum: Size;
  readonly #owner: ChromiumWindow | null;
  readonly #isQuiet: boolean;
  readonly owned = new Set<ChromiumWindow>();
  /** The view wanted, and what stands on the screen. */
  #shown: ChromiumView | null = null;
  #front: AppWindow | null = null;
  #revealed = false;
  /** As last seen or wanted. */
  #state: WindowState = 'normal';
  /** A window comes back from the task bar and from full screen as it was before. */
  #maximized = false;
  #normal: Rect;
  #hasPlace: boolean;
  #title = 'Ostrel PDF';
  #colors: [background: string, text: string] | null = null;
  #alwaysOnTop = false;
  #blocked = false;
  #following = false;
  #resizing: NodeJS.Timeout | undefined;

  readonly #closeAsked = new Signal();
  readonly #closed = new Signal();
  readonly #focused = new Signal();
  readonly #resized = new Signal();
  readonly onCloseAsked = this.#closeAsked.on;
  readonly onClosed = this.#closed.on;
  readonly onFocused = this.#focused.on;
  readonly onResized = this.#resized.on;

  constructor(
    readonly id: number,
    { bounds, minimum = { width: 0, height: 0 }, owner, isQuiet = false }: NewWindow,
    readonly attention: Attention,
  ) {
    this.#normal = { x: 0, y: 0, ...bounds };
    this.#hasPlace = bounds.x !== undefined;
    this.#minimum = minimum;
    this.#owner = (owner as ChromiumWindow | undefined) ?? null;
    this.#owner?.owned.add(this);
    this.#isQuiet = isQuiet;
  }

  add(added: View) {
    const view = added as ChromiumView;
    if (!this.alive || !view.alive || view.window === this) return;
    view.window?.remove(view);
    view.window = this;
    this.#views.add(view);
    view.setBlocked(this.#blocked);
    if (this.#colors) view.setColors(...this.#colors);
    view.whenOpen(() => this.#do(() => this.#prepare(view)));
  }

  remove(removed: View) {
    const view = removed as ChromiumView;
    if (!this.#views.delete(view)) return;
    view.window = null;
    if (this.#shown === view) this.#shown = null;
    view.released = this.#inTurn(() => this.#present(false)).catch(() => {});
  }

  get shown() {
    return this.#shown;
  }

  show(shown: View, focus = true) {
    const view = shown as ChromiumView;
    if (!this.#views.has(view)) return;
    this.#shown = view;
    // Taken down now: only what was asked before this may hold it up, or windows could wait for each other.
    const ready = Promise.all([view.page, view.released]).then(
      () => true,
      () => false,
    );
    this.#do(async () => {
      if (await ready) await this.#present(focus && view === this.#shown);
    });
  }

  reveal(state: WindowState = 'normal') {
    if (!this.alive || this.visible) return;
    this.visible = true;
    this.#do(() => {
      this.#revealed = true;
      this.#setState(state);
      return this.#present(!this.#isQuiet);
    });
  }

  raise() {
    this.#do(async () => {
      await this.#front?.restore();
      this.#takeKeyboard();
    });
  }

  state = () => this.#inTurn(() => this.#look()).then(() => this.#state);
  normalBounds = () => this.#inTurn(() => this.#look()).then(() => this.#normal);
  bounds = () => this.#inTurn(() => this.#look());

  setState(state: WindowState) {
    this.#do(async () => {
      await this.#look();
      this.#setState(state);
      if (state === 'normal') await this.#front?.moveTo(this.#normal);
      else await this.#front?.changeState(state);
      if (this.#shown) await this.#prepare(this.#shown);
    });
  }

  place(bounds: Rect) {
    this.#do(async () => {
      this.#setState('normal');
      this.#normal = bounds;
      this.#hasPlace = true;
      await this.#front?.moveTo(bounds);
      if (this.#shown) await this.#prepare(this.#shown);
    });
  }

  setTitle(title: string) {
    this.#title = title;
    this.#dress();
  }

  setColors(background: string, text: string) {
    this.#colors = [background, text];
    for (const view of this.#views) view.setColors(background, text);
  }

  setAlwaysOnTop(on: boolean) {
    this.#alwaysOnTop = on;
    this.#dress();
  }

  setBlocked(blocked: boolean) {
    this.#blocked = blocked;
    for (const view of this.#views) view.setBlocked(blocked);
  }

  handle() {
    return this.#front?.handle?.toString() ?? null;
  }

  destroy() {
    if (!this.alive) return;
    this.alive = false;
    this.visible = false;
    this.#owner?.owned.delete(this);
    for (const owned of [...this.owned]) owned.destroy();
    for (const view of [...this.#views]) view.close();
    if (this.attention.window === this) this.attention.window = null;
    this.#closed.emit();
  }

  pageAskedClose() {
    if (this.alive) this.#closeAsked.emit();
  }

  pageTold(view: ChromiumView, news: PageNews) {
    if (news.has === 'pointer') this.attention.pointer = { x: news.x, y: news.y };
    if (news.has !== 'blur') this.#gainFocus();
    else if (view === this.#shown && this.attention.window === this) this.attention.window = null;
  }

  pageResized(view: ChromiumView) {
    if (view !== this.#shown || !this.alive) return;
    this.follow();
    this.#resized.emit();
    clearTimeout(this.#resizing);
    this.#resizing = setTimeout(() => this.#do(() => this.#keepMinimum()), RESIZE_END);
  }

  /** A page with a new process would hear no key until it is clicked. */
  pageCameBack(view: ChromiumView) {
    if (view === this.#shown) this.show(view);
  }

  /** The page has left its browser window for a new one. */
  pageMoved(view: ChromiumView, window: AppWindow) {
    this.#do(() => {
      if (this.#front === window) this.#front = null;
    });
    if (view === this.#shown) this.show(view);
  }

  /** The page shown has ended by itself. The core had its say; the other pages must not stay behind unseen. */
  pageLost() {
    if (!this.alive || this.#shown) return;
    const [next] = this.#views;
    if (next) this.show(next);
    else this.destroy();
  }

  /** The user moves, resizes or maximises the window: where it stands must be known when another view takes its place. */
  follow() {
    if (this.#following) return;
    this.#following = true;
    this.#do(() => {
      this.#following = false;
      return this.#look();
    });
  }

  #do(task: () => unknown) {
    unattended(this.#inTurn(task));
  }

  async #look(): Promise<Rect> {
    if (!this.#front) return this.#normal;
    const { state, bounds } = await this.#front.place();
    this.#setState(state);
    if (state === 'normal') this.#normal = bounds;
    return bounds;
  }

  #setState(state: WindowState) {
    this.#state = state;
    if (state === 'normal' || state === 'maximized') this.#maximized = state === 'maximized';
  }

  /** A hidden view is laid out as it will be shown: otherwise its document would be drawn once more then. */
  async #prepare(view: ChromiumView) {
    const window = view.appWindowFor(this);
    if (!this.#hasPlace || !window || window.handle === null || window === this.#front || view.window !== this) return;
    if (view === this.#shown && this.#waitsCovered(window)) return this.#present(false);
    if (this.#maximized) view.layOut(this.#front ? await this.#look() : await view.roomAt(this.#normal));
    else await window.moveTo(this.#normal);
  }

  /**
   * The first window has its size before its page is drawn. The others would take the keyboard from it, where the user is
   * still at work.
   */
  #waitsCovered(window: AppWindow) {
    const { window: other } = this.attention;
    return !this.#revealed && this.#maximized && window.canBeCovered && (!other || other === this);
  }

  /** Brings the screen in line with what is wanted: the view shown, in the place of the one before. */
  async #present(focus: boolean) {
    const view = this.alive ? this.#shown : null;
    const window = view?.appWindowFor(this) ?? null;
    const stands = this.#revealed || window === this.#front || (window && this.#waitsCovered(window));
    const next = stands ? window : null;
    const before = this.#front;
    if (next !== before) {
      const seen = before && (await this.#look().catch(() => null));
      const room = this.#state === 'maximized' ? (seen ?? (await view?.roomAt(this.#normal)) ?? null) : null;
      if (before && this.#state === 'fullscreen') await this.#leaveFullScreen(before);
      this.#front = next;
      try {
        if (next && view) await this.#bring(next, before, view, room);
      } finally {
        if (this.#revealed) next?.uncover();
        // Where it goes it would have another size, and draw its document once more.
        if (room) for (const other of this.#views) if (other.appWindowFor(this) === before) other.layOut(room);
        before?.hide();
        for (const owned of this.owned) owned.#dress();
      }
    } else if (this.#revealed) next?.uncover();
    // The keyboard would bring the window back from the task bar.
    if (focus && next && this.#state !== 'minimized') this.#takeKeyboard();
  }

  /** The page that goes had taken the whole screen. The next one could not give it back. */
  async #leaveFullScreen(front: AppWindow) {
    this.#state = this.#maximized ? 'maximized' : 'normal';
    await front.changeState(this.#state).catch(() => {});
  }

  async #bring(next: AppWindow, before: AppWindow | null, view: ChromiumView, room: Rect | null) {
    const state = this.#state;
    next.holder = this;
    // All the while, or the document would be drawn for each size on the way.
    if (next.handle !== null && this.#revealed) view.layOut(room);
    const there = await next.place();
    if (there.state !== 'normal' || !isSameRect(there.bounds, this.#normal)) await next.moveTo(this.#normal);
    next.show(this.#looks(), before, this.#revealed);
    view.setTitle(this.#title);
    await next.changeState(state);
    if (room) await next.until(({ bounds }) => isNear(bounds, room));
    if (!this.#revealed) return;
    await view.painted(room?.width);
    if (next.handle !== null) view.layOut(null);
  }

  #looks(): WindowLook {
    return {
      title: this.#title,
      maximized: this.#maximized,
      alwaysOnTop: this.#alwaysOnTop,
      owner: this.#owner ? (this.#owner.#front?.handle ?? null) : null,
      isQuiet: this.#isQuiet,
    };
  }

  #dress() {
    this.#front?.change(this.#looks());
    this.#shown?.setTitle(this.#title);
  }

  #takeKeyboard() {
    this.#shown?.whenOpen(page => page.session.tell('Page.bringToFront'));
    // Without a screen no page ever hears that it has the keyboard.
    if (this.#front?.handle === null) this.#gainFocus();
  }

  #gainFocus() {
    if (this.attention.window === this) return;
    this.attention.window = this;
    this.#focused.emit();
  }

  async #keepMinimum() {
    await this.#look();
    const { width, height } = this.#minimum;
    const now = this.#normal;
    if (this.#state !== 'normal' || (now.width >= width && now.height >= height)) return;
    await this.#front?.moveTo({ ...now, width: Math.max(now.width, width), height: Math.max(now.height, height) });
  }
}
