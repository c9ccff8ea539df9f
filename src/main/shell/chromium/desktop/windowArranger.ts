import type { Event } from '../../../../shared/signal';
import type { Point } from '../../shell';

/**
 * What the browser's protocol cannot do with the windows of the screen. Without an arranger everything still works,
 * but hidden tabs stay in the task bar. A window is known by the system's handle.
 */
export interface WindowArranger {
  /** Hides the next window that the browser makes before it can be seen. Its handle, or null if none comes in that time. */
  catchNext(browserProcess: number | undefined, limitMs: number): Promise<number | null>;
  /**
   * In the place of a window that is then hidden, or else in front of all. Nobody sees it until it is uncovered. One that
   * hears no keys until then is still loading: the browser would answer Ctrl+P by itself, and print an empty page.
   */
  show(handle: number, look: WindowLook, before: number | null, hearsKeys: boolean): void;
  /** Null where windows are seen at once. */
  readonly uncover: ((handle: number) => void) | null;
  hide(handle: number): void;
  /** Changes a window on the screen. */
  change(handle: number, look: WindowLook): void;
  /**
   * Keeps the browser's own menus, of the button in each title bar and of a right click there, from the user. Null for a
   * page that fills the screen: it has no title bar.
   */
  coverMenus(handle: number, bar: TitleBar | null): void;
  /** At a point of the page, which hears nothing of it by itself. */
  readonly onTitleBarRightClicked: Event<[handle: number, at: Point]>;
  /** Absent where the pages alone know it in their own pixels. */
  pointer?(): Promise<Point>;
  /** A window has been moved or resized. */
  readonly onMoved: Event<[handle: number]>;
  close(): void;
}

export interface WindowLook {
  title: string;
  maximized: boolean;
  alwaysOnTop: boolean;
  /** The window that this one stays above and whose input it takes. */
  owner: number | null;
  /** It comes without the keyboard, and leaves the input to its owner. */
  isQuiet: boolean;
}

/** In pixels of the page, which begins with its title bar. */
export interface TitleBar {
  /** How much of its end the browser's buttons take. */
  buttons: number;
  height: number;
  /** Pixels of the screen to one of the page. */
  scale: number;
  /** As 0xrrggbb. */
  color: number;
}
