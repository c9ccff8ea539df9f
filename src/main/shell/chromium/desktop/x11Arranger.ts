import {
  type Client,
  createClient,
  type Display,
  eventMask,
  type Reply,
  type ResourceExtension,
  type ShapeExtension,
  type WindowEvent,
} from 'x11';
import { Signal } from '../../../../shared/signal';
import type { TitleBar, WindowArranger, WindowLook } from './windowArranger';
import { hideNotices } from './x11Notices';
import { X11TitleBars } from './x11TitleBars';

const ATOMS = [
  'ATOM',
  'CARDINAL',
  'WINDOW',
  'UTF8_STRING',
  'WM_CLASS',
  'WM_TRANSIENT_FOR',
  '_NET_CLIENT_LIST',
  '_NET_WM_NAME',
  '_NET_WM_STATE',
  '_NET_WM_STATE_ABOVE',
  '_NET_WM_STATE_MODAL',
  '_NET_WM_STATE_SKIP_TASKBAR',
  '_NET_WM_STATE_MAXIMIZED_HORZ',
  '_NET_WM_STATE_MAXIMIZED_VERT',
  '_NET_WM_USER_TIME',
  '_NET_WM_MOVERESIZE',
  '_GTK_FRAME_EXTENTS',
] as const;
export type Atoms = Record<(typeof ATOMS)[number], number>;

/** In pixels. The browser also makes windows that nobody ever sees, to follow drags and the clipboard. */
const HELPER_WIDTH = 10;
const NO_BACKGROUND = 0;
/** All that is left of a covered window. Some window managers take an empty shape for none. */
const A_CORNER = [0, 0, 1, 1] as const;
const ANY_KEY = 0;
const ANY_MODIFIER = 0x8000;
const GRAB_ASYNC = 1;
const SET = 0;
const BOUNDS = 0;
const MOST_WINDOWS = 10_000;
/** In bytes. */
const LONGEST_TITLE = 16_384;
/** Asks the server for the process that made a window. */
const LOCAL_PROCESS = 2;
/** The class of every window that shows an app. */
const APP_CLASS = 'crx_';

const ask = <Value>(request: (reply: Reply<Value>) => void) =>
  new Promise<Value>((resolve, reject) => {
    request((error, value) => (error ? reject(error) : resolve(value)));
  });

export async function connectX11(address: string): Promise<WindowArranger> {
  const display = await ask<Display>(reply => createClient({ display: address }, reply));
  // A request about a window that has just gone fails; the browser tells of its end.
  display.client.on('error', () => {});
  const [resources, shapes, ...numbers] = await Promise.all([
    ask<ResourceExtension>(reply => display.client.require('res', reply)).catch(() => null),
    ask<ShapeExtension>(reply => display.client.require('shape', reply)).catch(() => null),
    ...ATOMS.map(name => ask<number>(reply => display.client.InternAtom(false, name, reply))),
  ]);
  const atoms = Object.fromEntries(ATOMS.map((name, index) => [name, numbers[index]])) as Atoms;
  return new X11Arranger(display, atoms, resources, shapes);
}

class X11Arranger implements WindowArranger {
  readonly #client: Client;
  readonly #atoms: Atoms;
  readonly #resources: ResourceExtension | null;
  readonly #shapes: ShapeExtension | null;
  readonly #root: number;
  /** Never on the screen, and so is what stands in it. */
  readonly #limbo: number;
  /** Of every window of a page. */
  readonly #titles = new Map<number, Buffer>();
  readonly #moved = new Signal<[handle: number]>();
  readonly onMoved = this.#moved.on;
  readonly #titleBars: X11TitleBars;
  readonly uncover: WindowArranger['uncover'];
  readonly onTitleBarRightClicked: X11TitleBars['onRightClicked'];
  /** The browser whose windows have been looked for. */
  #maker: number | undefined;
  #catching: { maker: number | undefined; born: Set<number>; done(handle: number | null): void } | null = null;

  constructor(display: Display, atoms: Atoms, resources: ResourceExtension | null, shapes: ShapeExtension | null) {
    this.#client = display.client;
    this.#atoms = atoms;
    this.#resources = resources;
    this.#shapes = shapes;
    this.uncover =
      shapes &&
      (handle => {
        this.#client.UngrabKey(handle, ANY_KEY, ANY_MODIFIER);
        shapes.Mask(SET, BOUNDS, handle, 0, 0, 0);
      });
    this.#root = display.screen[0]?.root ?? 0;
    this.#limbo = this.#client.AllocID();
    this.#client.CreateWindow(this.#limbo, this.#root, 0, 0, 1, 1);
    this.#client.ChangeWindowAttributes(this.#root, { eventMask: eventMask.SubstructureNotify });
    this.#client.on('event', event => this.#follow(event));
    this.#titleBars = new X11TitleBars(this.#client, this.#root, atoms);
    this.onTitleBarRightClicked = this.#titleBars.onRightClicked;
    // The windows of one program have numbers that begin alike.
    const madeBy = (window: number) => window & ~display.resource_mask;
    const isBrowsers = (window: number) => [...this.#titles.keys()].some(page => madeBy(page) === madeBy(window));
    hideNotices(this.#client, { root: this.#root, limbo: this.#limbo, pages: () => this.#titles.keys(), isBrowsers });
  }

  catchNext(maker: number | undefined, limitMs: number) {
    return new Promise<number | null>(resolve => {
      const giveUp = setTimeout(() => catching.done(null), limitMs).unref();
      const catching = {
        maker,
        born: new Set<number>(),
        done: (handle: number | null) => {
          clearTimeout(giveUp);
          if (this.#catching === catching) this.#catching = null;
          resolve(handle);
        },
      };
      this.#catching = catching;
      if (maker !== undefined && maker !== this.#maker) this.#findFirst(maker);
    });
  }

  show(handle: number, look: WindowLook, _before: number | null, hearsKeys: boolean) {
    const atoms = this.#atoms;
    const states = [
      ...(look.maximized ? [atoms._NET_WM_STATE_MAXIMIZED_HORZ, atoms._NET_WM_STATE_MAXIMIZED_VERT] : []),
      ...(look.alwaysOnTop ? [atoms._NET_WM_STATE_ABOVE] : []),
      ...(look.owner === null || look.isQuiet ? [] : [atoms._NET_WM_STATE_MODAL, atoms._NET_WM_STATE_SKIP_TASKBAR]),
    ];
    // The window manager reads these when the window comes, so it stands right from the first picture.
    this.#client.ChangeProperty(0, handle, atoms._NET_WM_STATE, atoms.ATOM, 32, states);
    // At no time: so the window manager knows that nobody has asked for it.
    if (look.isQuiet) this.#client.ChangeProperty(0, handle, atoms._NET_WM_USER_TIME, atoms.CARDINAL, 32, [0]);
    this.#write(handle, look);
    if (this.#shapes) {
      this.#shapes.Rectangles(SET, BOUNDS, handle, 0, 0, [A_CORNER]);
      // The keys are given back when the window is uncovered.
      if (!hearsKeys) this.#client.GrabKey(handle, 0, ANY_MODIFIER, ANY_KEY, GRAB_ASYNC, GRAB_ASYNC);
    }
    this.#client.MapWindow(handle);
  }

  change(handle: number, look: WindowLook) {
    const { _NET_WM_STATE, _NET_WM_STATE_ABOVE } = this.#atoms;
    this.#write(handle, look);
    this.#client.SendClientMessage(this.#root, handle, _NET_WM_STATE, 32, [+look.alwaysOnTop, _NET_WM_STATE_ABOVE]);
  }

  hide(handle: number) {
    this.#client.UnmapWindow(handle);
    // The window manager lets go of the window only when it is told so as well.
    const listeners = eventMask.SubstructureRedirect | eventMask.SubstructureNotify;
    this.#client.SendEvent(this.#root, 0, listeners, { name: 'UnmapNotify', event: this.#root, wid: handle });
  }

  coverMenus(handle: number, bar: TitleBar | null) {
    this.#titleBars.change(handle, bar);
  }

  async pointer() {
    const { rootX, rootY } = await ask<{ rootX: number; rootY: number }>(reply =>
      this.#client.QueryPointer(this.#root, reply),
    );
    return { x: rootX, y: rootY };
  }

  close() {
    this.#client.terminate();
  }

  #write(handle: number, { title, owner }: WindowLook) {
    const { _NET_WM_NAME, UTF8_STRING, WM_TRANSIENT_FOR, WINDOW } = this.#atoms;
    const written = Buffer.from(title).subarray(0, LONGEST_TITLE);
    this.#titles.set(handle, written);
    this.#client.ChangeProperty(0, handle, _NET_WM_NAME, UTF8_STRING, 8, written);
    if (owner === null) this.#client.DeleteProperty(handle, WM_TRANSIENT_FOR);
    else this.#client.ChangeProperty(0, handle, WM_TRANSIENT_FOR, WINDOW, 32, [owner]);
  }

  #follow(event: WindowEvent) {
    const { name, wid } = event;
    const title = this.#titles.get(wid);
    if (title !== undefined) {
      if (name === 'ConfigureNotify') this.#moved.emit(wid);
      if (name === 'DestroyNotify') this.#titles.delete(wid);
      if (name === 'PropertyNotify' && event.atom === this.#atoms._NET_WM_NAME) this.#keepTitle(wid);
    }
    if (!this.#catching || event.overrideRedirect) return;
    if (name === 'CreateNotify' && event.parent === this.#root && (event.width ?? 0) > HELPER_WIDTH) this.#born(wid);
    if (name === 'MapNotify' && event.event === wid && this.#catching.born.delete(wid)) this.#mapped(wid);
  }

  /** The browser writes a title of its own whenever the page's title changes. */
  #keepTitle(handle: number) {
    const { _NET_WM_NAME, UTF8_STRING } = this.#atoms;
    this.#client.GetProperty(0, handle, _NET_WM_NAME, 0, 0, LONGEST_TITLE / 4, (_error, written) => {
      // Asked now: the title may have changed since the browser wrote its own.
      const title = this.#titles.get(handle);
      if (!written || title === undefined || title.equals(written.data)) return;
      this.#client.ChangeProperty(0, handle, _NET_WM_NAME, UTF8_STRING, 8, title);
    });
  }

  /** On a busy computer the first window may be there already, or even in the hands of the window manager. */
  #findFirst(maker: number) {
    this.#maker = maker;
    this.#client.QueryTree(this.#root, (_error, tree) => {
      for (const handle of tree?.children ?? []) {
        this.#client.GetGeometry(handle, (_gone, size) => {
          if ((size?.width ?? 0) > HELPER_WIDTH) this.#ifMadeBy(maker, handle, () => this.#born(handle));
        });
      }
    });
    this.#client.GetProperty(0, this.#root, this.#atoms._NET_CLIENT_LIST, 0, 0, MOST_WINDOWS, (_error, list) => {
      for (let at = 0; at < (list?.data.length ?? 0); at += 4) {
        const handle = list.data.readUInt32LE(at);
        this.#ifMadeBy(maker, handle, () => {
          this.#watch(handle);
          this.#mapped(handle);
        });
      }
    });
  }

  #ifMadeBy(maker: number | undefined, handle: number, then: () => void) {
    this.#resources?.QueryClientIds([{ client: handle, mask: LOCAL_PROCESS }], (_error, makers) => {
      if (makers?.[0]?.value[0] === maker) then();
    });
  }

  /** The browser takes some 50 ms to bring a new window to the screen: until then it is put where nobody sees it. */
  #born(handle: number) {
    const { maker, born } = this.#catching ?? {};
    born?.add(handle);
    this.#watch(handle);
    this.#ifMadeBy(maker, handle, () => {
      if (born?.has(handle)) this.#client.ReparentWindow(handle, this.#limbo, 0, 0);
    });
  }

  #watch(handle: number) {
    this.#client.ChangeWindowAttributes(handle, { eventMask: eventMask.StructureNotify | eventMask.PropertyChange });
  }

  #mapped(handle: number) {
    this.#client.GetProperty(0, handle, this.#atoms.WM_CLASS, 0, 0, 100, (_error, name) => {
      if (!this.#catching || !name?.data.toString().includes(APP_CLASS)) return;
      this.hide(handle);
      this.#client.ReparentWindow(handle, this.#root, 0, 0);
      // Until the window draws itself, it shows what was there before: the former tab.
      this.#client.ChangeWindowAttributes(handle, { backgroundPixmap: NO_BACKGROUND });
      this.#titles.set(handle, Buffer.alloc(0));
      this.#catching.done(handle);
    });
  }
}
