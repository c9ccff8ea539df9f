import { setTimeout as delay } from 'node:timers/promises';
import type { Off } from '../../../../shared/signal';
import type { Point, Rect, WindowState } from '../../shell';
import type { TitleBar, WindowArranger, WindowLook } from '../desktop/windowArranger';
import type { Session } from '../protocol/protocol';
import type { BrowserBounds } from '../protocol/protocolCommands';

/** In ms. */
const LOOK_AGAIN = 5;
const MOST_LOOKS = 40;
/** In pixels. Some windows never get the very size that they were asked to have. */
const NEAR = 2;
const LONGEST_WAY = 3;

export interface WindowPlace {
  state: WindowState;
  bounds: Rect;
}

/** The browser's own window around one page. */
export class AppWindow {
  /** Who has it on the screen. */
  holder: object | null = null;
  #isCovered = false;

  constructor(
    readonly browser: Session,
    /** Another one once the page has been in a window of the browser, as is `handle`. */
    public id: number,
    readonly arranger: WindowArranger | null,
    /** Null without an arranger. */
    public handle: number | null,
  ) {}

  async place(): Promise<WindowPlace> {
    const { bounds } = await this.browser.send('Browser.getWindowBounds', { windowId: this.id });
    const { left, top, width, height, windowState } = bounds;
    return { state: windowState, bounds: { x: left, y: top, width, height } };
  }

  /** Takes the place in the normal state. */
  async moveTo(bounds: Rect) {
    await this.changeState('normal');
    const { x, y, width, height } = bounds;
    await this.#set({ left: x, top: y, width, height }, now => isNear(now.bounds, bounds));
  }

  async changeState(state: WindowState) {
    // The browser leads from the task bar to the state before, and from full screen to the normal state.
    for (let steps = 0; steps < LONGEST_WAY; steps++) {
      const { state: before } = await this.place();
      if (before === state) return;
      const next = before === 'minimized' || before === 'fullscreen' ? 'normal' : state;
      await this.#set({ windowState: next }, now => now.state !== before);
    }
  }

  /** From the task bar, in the state that the window had before. */
  async restore() {
    const { state } = await this.place();
    if (state === 'minimized') await this.#set({ windowState: 'normal' }, now => now.state !== 'minimized');
  }

  /** Shows the window. It stays covered, where the arranger can do that. */
  show(look: WindowLook, before: AppWindow | null, hearsKeys: boolean) {
    if (this.handle !== null) this.arranger?.show(this.handle, look, before?.handle ?? null, hearsKeys);
    this.#isCovered = this.canBeCovered;
  }
  uncover() {
    if (this.#isCovered && this.handle !== null) this.arranger?.uncover?.(this.handle);
    this.#isCovered = false;
  }
  get canBeCovered() {
    return this.handle !== null && !!this.arranger?.uncover;
  }
  change(look: WindowLook) {
    if (this.handle !== null) this.arranger?.change(this.handle, look);
  }
  coverMenus(bar: TitleBar | null) {
    if (this.handle !== null) this.arranger?.coverMenus(this.handle, bar);
  }
  onTitleBarRightClicked(listener: (at: Point) => void): Off {
    return this.arranger?.onTitleBarRightClicked((handle, at) => handle === this.handle && listener(at)) ?? (() => {});
  }
  hide() {
    this.holder = null;
    if (this.handle !== null) this.arranger?.hide(this.handle);
  }

  async #set(bounds: Partial<BrowserBounds>, isDone: (now: WindowPlace) => boolean) {
    await this.browser.send('Browser.setWindowBounds', { windowId: this.id, bounds });
    await this.until(isDone);
  }

  /** The window manager follows a moment later, and not always to the letter. */
  async until(isDone: (now: WindowPlace) => boolean) {
    for (let looks = 0; looks < MOST_LOOKS && !isDone(await this.place()); looks++) await delay(LOOK_AGAIN);
  }
}

export const isSameRect = (one: Rect, other: Rect) =>
  one.x === other.x && one.y === other.y && one.width === other.width && one.height === other.height;

export const isNear = (one: Rect, other: Rect) =>
  [one.x - other.x, one.y - other.y, one.width - other.width, one.height - other.height].every(
    difference => Math.abs(difference) <= NEAR,
  );
