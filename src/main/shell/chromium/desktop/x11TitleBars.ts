import { type Client, eventMask, type WindowEvent } from 'x11';
import { Signal } from '../../../../shared/signal';
import type { Point } from '../../shell';
import type { TitleBar } from './windowArranger';
import type { Atoms } from './x11Arranger';

interface Guard {
  bar: TitleBar | null;
  /** Of the page in its window: the browser draws a shadow around it. */
  corner: Point;
  /** Looks like the bare title bar, and is moved and maximised by the mouse as the rest of it. */
  readonly cover: number;
  /** Takes the right button, and no other: the browser goes on hearing all the rest. */
  readonly veil: number;
}

/** In pixels of the page. */
const MENU_BUTTON = 54;
/** The title bars of our pages reach further down than the browser's buttons. */
const BELOW_BUTTONS = 8;
const RESIZE_EDGE = 2;
const DRAG_FROM = 3;
/** In ms. */
const DOUBLE_CLICK = 400;

const LEFT_BUTTON = 1;
const RIGHT_BUTTON = 3;
const LEFT_HELD = 0x100;
const ANY_MODIFIER = 0x8000;
const GRAB_ASYNC = 1;
const INPUT_ONLY = 2;
const NORTH_EAST = 3;
const WIDEST = 0x7fff;
const OPAQUE = 0xff000000;
const MOVE_BY_MOUSE = 8;
const NONLINEAR = 3;
const TOGGLE = 2;
const FROM_USER = 1;

/**
 * The browser has two menus of its own in each title bar: one behind a button, one for the right mouse button. Small
 * windows inside its window keep both from the user.
 */
export class X11TitleBars {
  readonly #guards = new Map<number, Guard>();
  readonly #rightClicked = new Signal<[handle: number, at: Point]>();
  readonly onRightClicked = this.#rightClicked.on;
  /** The latest press of the left button on a cover, on the screen. */
  #pressed = { x: 0, y: 0, time: -Infinity };

  constructor(
    readonly client: Client,
    readonly root: number,
    readonly atoms: Atoms,
  ) {
    client.on('event', event => this.#follow(event));
  }

  /** Null where the page has no title bar: it fills the screen. */
  change(handle: number, bar: TitleBar | null) {
    const guard = this.#guards.get(handle) ?? this.#create(handle);
    guard.bar = bar;
    if (bar) {
      this.client.ChangeWindowAttributes(guard.cover, { backgroundPixel: OPAQUE + bar.color });
      this.client.ClearArea(guard.cover, 0, 0, 0, 0, 0);
      this.#place(handle);
    } else for (const window of [guard.cover, guard.veil]) this.client.UnmapWindow(window);
  }

  #create(handle: number): Guard {
    const { client } = this;
    const [veil, cover] = [client.AllocID(), client.AllocID()];
    client.CreateWindow(veil, handle, 0, 0, WIDEST, 1, 0, 0, INPUT_ONLY);
    client.GrabButton(veil, 0, eventMask.ButtonPress, GRAB_ASYNC, GRAB_ASYNC, 0, 0, RIGHT_BUTTON, ANY_MODIFIER);
    // Over the veil. It follows the corner by itself while the window is resized.
    client.CreateWindow(cover, handle, 0, 0, 1, 1, 0, 0, 0, 0, {
      winGravity: NORTH_EAST,
      eventMask: eventMask.ButtonPress | eventMask.ButtonRelease | eventMask.PointerMotion | eventMask.EnterWindow,
    });
    const guard = { bar: null, corner: { x: 0, y: 0 }, veil, cover };
    this.#guards.set(handle, guard);
    return guard;
  }

  #place(handle: number) {
    const { client, atoms } = this;
    // A page that is hidden while its window is resized does not tell of its title bar again.
    let width = 0;
    client.GetGeometry(handle, (_error, geometry) => {
      width = geometry?.width ?? 0;
    });
    client.GetProperty(0, handle, atoms._GTK_FRAME_EXTENTS, 0, 0, 4, (_error, extents) => {
      const guard = this.#guards.get(handle);
      if (!guard?.bar) return;
      const [x = 0, right = 0, y = 0] =
        extents?.data.length === 16 ? [0, 4, 8].map(at => extents.data.readUInt32LE(at)) : [];
      const { cover, veil } = guard;
      const { buttons, height, scale } = guard.bar;
      const pixels = (length: number) => Math.round(length * scale);
      guard.corner = { x, y };
      // Without a shadow above it, a window is resized by its own first lines.
      const top = x > 0 && y === 0 ? pixels(RESIZE_EDGE) : y;
      client.MoveResizeWindow(
        cover,
        width - right - pixels(buttons),
        top,
        pixels(MENU_BUTTON),
        y + pixels(height) - top,
      );
      client.MoveResizeWindow(veil, 0, 0, WIDEST, y + pixels(height + BELOW_BUTTONS));
      for (const window of [veil, cover]) client.MapWindow(window);
    });
  }

  #follow(event: WindowEvent) {
    const { name, wid } = event;
    if (name === 'DestroyNotify') this.#guards.delete(wid);
    // The cover may have been given its place for the size before.
    if (name === 'ConfigureNotify' && this.#guards.has(wid)) this.#place(wid);
    if (name === 'PropertyNotify' && event.atom === this.atoms._GTK_FRAME_EXTENTS) this.#place(wid);
    if (!/^(Button|Motion|Enter)/.test(name)) return;
    for (const [handle, guard] of this.#guards) {
      // The browser sees the pointer come into its window, and would say what its button is for.
      if (wid === guard.cover && name === 'EnterNotify')
        this.client.SendEvent(handle, 0, 0, {
          ...event,
          type: undefined,
          name: 'LeaveNotify',
          wid: handle,
          detail: NONLINEAR,
        });
      if (wid === guard.cover) this.#moveByCover(handle, event);
      if (wid === guard.veil && name === 'ButtonPress') this.#relay(handle, guard, event);
    }
  }

  #relay(handle: number, { corner, bar }: Guard, { x = 0, y = 0 }: WindowEvent) {
    const scale = bar?.scale ?? 1;
    this.#rightClicked.emit(handle, { x: (x - corner.x) / scale, y: (y - corner.y) / scale });
  }

  /** As the rest of the title bar: dragged it moves the window, pressed twice it maximises it. */
  #moveByCover(handle: number, { name, keycode, buttons = 0, rootx: x = 0, rooty: y = 0, time = 0 }: WindowEvent) {
    const { client, root, atoms } = this;
    const pressed = this.#pressed;
    if (name === 'ButtonPress' && keycode === LEFT_BUTTON) {
      const isSecond = time - pressed.time < DOUBLE_CLICK;
      this.#pressed = { x, y, time: isSecond ? -Infinity : time };
      const { _NET_WM_STATE, _NET_WM_STATE_MAXIMIZED_HORZ, _NET_WM_STATE_MAXIMIZED_VERT } = atoms;
      const maximise = [TOGGLE, _NET_WM_STATE_MAXIMIZED_HORZ, _NET_WM_STATE_MAXIMIZED_VERT, FROM_USER];
      if (isSecond) client.SendClientMessage(root, handle, _NET_WM_STATE, 32, maximise);
    }
    if (name === 'MotionNotify' && buttons & LEFT_HELD && Math.hypot(x - pressed.x, y - pressed.y) > DRAG_FROM) {
      // The window manager can only take a pointer that nobody holds.
      client.UngrabPointer(0);
      const move = [pressed.x, pressed.y, MOVE_BY_MOUSE, LEFT_BUTTON, FROM_USER];
      client.SendClientMessage(root, handle, atoms._NET_WM_MOVERESIZE, 32, move);
    }
  }
}
