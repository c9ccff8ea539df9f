/*
 * Plays the desktop's shell in memory, with windows, views and dialogs whose state a test can read
 * and whose signals it can emit. Pages reach the core through handlers registered by name; what
 * the core tells a page is kept in a list for the test. A view belongs to one window at most:
 * adding it to another takes it out of the first, and destroying a window closes its views.
 * Dialogs answer from queues that the test fills beforehand, in the order in which they are asked.
 */
import type {
  Dialogs,
  EditAction,
  EditTarget,
  MenuItem,
  MessageBox,
  NewWindow,
  OpenFiles,
  PageHandler,
  Point,
  ProcessUse,
  Rect,
  SaveFile,
  Screen,
  Shell,
  ShellWindow,
  View,
  WindowState,
} from '../src/main/shell/shell';
import { Signal } from '../src/shared/signal';

/** A desktop in memory. Tests play its user and its pages. */
export class FakeShell implements Shell {
  /**
   * Closed windows and views stay in these lists, so a test can still look at them, and the
   * numbers made from the lengths don't repeat.
   */
  readonly windows: FakeWindow[] = [];
  readonly views: FakeView[] = [];
  readonly dialogs = new FakeDialogs();
  readonly pageGone = new Signal<[view: View, reason: string, code: number]>();
  readonly graphicsGone = new Signal<[clean: boolean]>();
  readonly lost = new Signal<[reason: string]>();
  readonly windowsChanged = new Signal<[count: number]>();
  /**
   * Fields are set from top to bottom, so the signals have to stand above the members that take
   * their `on`.
   */
  readonly onPageGone = this.pageGone.on;
  readonly onGraphicsGone = this.graphicsGone.on;
  readonly onLost = this.lost.on;
  readonly onWindowsChanged = this.windowsChanged.on;
  screenList: Screen[] = [
    {
      bounds: { x: 0, y: 0, width: 1920, height: 1080 },
      workArea: { x: 0, y: 0, width: 1920, height: 1040 },
      primary: true,
      scale: 1,
    },
  ];
  focusedWindow: FakeWindow | null = null;
  pointerAt: Point = { x: 0, y: 0 };
  colorScheme = 'system';
  stopped = false;
  ending = false;
  readonly #handlers = new Map<string, PageHandler>();

  handle(name: string, handler: PageHandler) {
    // A second handler for the same name replaces the first.
    this.#handlers.set(name, handler);
  }
  /** A page asks the core or tells it something. */
  async ask(from: View, name: string, ...values: unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(name);
    if (!handler) throw new Error(`no handler for ${name}`);
    const asking = new AbortController();
    // The handler's signal aborts when the asking page closes, so that work for a page that has
    // gone can stop.
    from.onClosed(() => asking.abort());
    return handler(from, asking.signal, ...values);
  }
  createView() {
    const view = new FakeView(this.views.length + 1);
    this.views.push(view);
    // Whatever emits the view's own `gone`, such as kill, is thereby heard by the shell's
    // listeners too, together with the view.
    view.onGone((reason, code) => this.pageGone.emit(view, reason, code));
    return view;
  }
  createWindow(ask: NewWindow) {
    const window = new FakeWindow(this.windows.length + 1, ask);
    this.windows.push(window);
    return window;
  }
  readonly dumpFolder = '';
  hidesWindows = false;
  printEnded = async () => true;
  printWebPage = async () => ({ pdf: new Uint8Array(), title: '', links: [] });
  engine = async () => ({ product: 'Chrome/1', devices: [], renderer: '', features: {} });
  /**
   * Reads the field at the time of the call, so a test can change the screens while the program
   * runs.
   */
  screens = async () => this.screenList;
  pointer = async () => this.pointerAt;
  setColorScheme(scheme: string) {
    this.colorScheme = scheme;
  }
  async stop() {
    this.stopped = true;
  }
}

export class FakeView implements View {
  alive = true;
  window: FakeWindow | null = null;
  address = '';
  /** Every page loaded, with its query. */
  readonly loads: { page: string; query: Readonly<Record<string, string>> }[] = [];
  readonly told: { name: string; values: unknown[] }[] = [];
  readonly edits: EditAction[] = [];
  menu: readonly MenuItem[] | null = null;
  stack = '';
  use: ProcessUse | null = null;

  readonly loaded = new Signal();
  readonly loadFailed = new Signal<[reason: string]>();
  readonly gone = new Signal<[reason: string, code: number]>();
  readonly unresponsive = new Signal();
  readonly responsive = new Signal();
  readonly editMenu = new Signal<[target: EditTarget]>();
  readonly closed = new Signal();
  readonly onLoaded = this.loaded.on;
  readonly onLoadFailed = this.loadFailed.on;
  readonly onGone = this.gone.on;
  readonly onUnresponsive = this.unresponsive.on;
  readonly onResponsive = this.responsive.on;
  readonly onEditMenu = this.editMenu.on;
  readonly onClosed = this.closed.on;

  constructor(readonly id: number) {}

  /**
   * Notes the page and makes its address: 'a' with { b: '1' } gives 'a?b=1', and without a query
   * just 'a'. It doesn't emit `loaded`; a test that needs the page to be ready emits it.
   */
  load(page: string, query: Readonly<Record<string, string>> = {}) {
    this.loads.push({ page, query });
    const parameters = new URLSearchParams(query);
    this.address = parameters.size ? `${page}?${parameters}` : page;
  }
  tell(name: string, ...values: unknown[]) {
    this.told.push({ name, values });
  }
  /** The values of the last message of that name. */
  lastTold(name: string) {
    // Undefined if nothing was told under that name, which differs from the empty list of a
    // message without values.
    return this.told.findLast(message => message.name === name)?.values;
  }
  popUpMenu(items: readonly MenuItem[]) {
    this.menu = items;
  }
  edit(action: EditAction) {
    this.edits.push(action);
  }
  processUse = async () => this.use;
  callStack = async () => this.stack;
  /**
   * Tells that the process has gone and changes nothing else: the view stays alive and in its
   * window until something closes it.
   */
  kill() {
    this.gone.emit('killed', 9);
  }
  close() {
    // A second close does nothing. As `alive` is already false when `closed` is emitted, a
    // listener may close the view again without a loop, and finds it out of its window.
    if (!this.alive) return;
    this.alive = false;
    this.window?.remove(this);
    this.closed.emit();
  }
}

export class FakeWindow implements ShellWindow {
  alive = true;
  visible = false;
  shown: FakeView | null = null;
  focusedView: FakeView | null = null;
  readonly views: FakeView[] = [];
  title = '';
  colors: [background: string, text: string] | null = null;
  alwaysOnTop = false;
  blocked = false;
  raises = 0;
  current: WindowState = 'normal';
  normal: Rect;

  readonly closeAsked = new Signal();
  readonly closed = new Signal();
  readonly focused = new Signal();
  readonly resized = new Signal();
  readonly onCloseAsked = this.closeAsked.on;
  readonly onClosed = this.closed.on;
  readonly onFocused = this.focused.on;
  readonly onResized = this.resized.on;

  constructor(
    readonly id: number,
    readonly ask: NewWindow,
  ) {
    // Starts at 0, 0 unless the request gives a place.
    this.normal = { x: 0, y: 0, ...ask.bounds };
  }

  add(view: View) {
    const added = view as FakeView;
    // Comes before the next line, because remove sets the view's window to null. A view added
    // again to the same window moves to the end of the list and isn't there twice.
    added.window?.remove(added);
    added.window = this;
    this.views.push(added);
  }
  remove(view: View) {
    const at = this.views.indexOf(view as FakeView);
    // A view of another window is left alone; without this, splice at -1 would take out the last
    // view.
    if (at < 0) return;
    this.views.splice(at, 1);
    (view as FakeView).window = null;
    if (this.shown === view) this.shown = null;
  }
  show(view: View, focus = true) {
    this.shown = view as FakeView;
    // Without focus, the view that had it before keeps it.
    if (focus) this.focusedView = this.shown;
  }
  reveal(state: WindowState = 'normal') {
    this.visible = true;
    this.current = state;
  }
  raise() {
    this.raises++;
    // Only a minimized window changes its state; in another state it is raised as it is.
    if (this.current === 'minimized') this.current = 'normal';
    this.focused.emit();
  }
  state = async () => this.current;
  setState(state: WindowState) {
    this.current = state;
  }
  /**
   * Gives the normal rectangle in whatever state the window is, so minimizing, for one, doesn't
   * alter the answer.
   */
  bounds = async () => this.normal;
  normalBounds = async () => this.normal;
  place(bounds: Rect) {
    this.normal = bounds;
    this.current = 'normal';
  }
  setTitle(title: string) {
    this.title = title;
  }
  setColors(background: string, text: string) {
    this.colors = [background, text];
  }
  setAlwaysOnTop(on: boolean) {
    this.alwaysOnTop = on;
  }
  setBlocked(blocked: boolean) {
    this.blocked = blocked;
  }
  handle = () => String(this.id);
  destroy() {
    if (!this.alive) return;
    this.alive = false;
    this.visible = false;
    // Goes over a copy, because close takes the view out of the list. Over the list itself the
    // loop would skip views: of two, the second would stay open.
    for (const view of [...this.views]) view.close();
    this.closed.emit();
  }
}

/** Answers what the test has prepared; a dialog that nobody expected is cancelled. */
export class FakeDialogs implements Dialogs {
  readonly boxes: (MessageBox & { owner: ShellWindow | null })[] = [];
  readonly asked: (OpenFiles | SaveFile | { title: string })[] = [];
  /** Labels of the buttons to press, in the order of the boxes. */
  readonly presses: string[] = [];
  /** What the file dialogs answer, in their order. */
  readonly picks: (string[] | string | null)[] = [];

  async message(owner: ShellWindow | null, box: MessageBox) {
    this.boxes.push({ ...box, owner });
    const label = this.presses.shift();
    // With no press prepared, the box's own cancel button counts, or else the last one: index 2 of
    // three buttons.
    if (label === undefined) return box.cancel ?? box.buttons.length - 1;
    const pressed = box.buttons.indexOf(label);
    // A label that the box doesn't have is a mistake in the test or a changed text, so it fails
    // loudly instead of pressing something else.
    if (pressed < 0) throw new Error(`« ${box.title} » has no button « ${label} »`);
    return pressed;
  }
  async openFiles(_owner: ShellWindow | null, ask: OpenFiles) {
    this.asked.push(ask);
    // A pick may be one path or several: 'a.pdf' gives ['a.pdf'], while null or an empty queue
    // gives an empty list, as if cancelled.
    return [this.picks.shift() ?? []].flat();
  }
  async saveFile(_owner: ShellWindow | null, ask: SaveFile) {
    this.asked.push(ask);
    // Takes the first path of a list, or the single one. An empty list, null or an empty queue
    // gives null.
    return [this.picks.shift() ?? null].flat()[0] ?? null;
  }
  async pickFolder(_owner: ShellWindow | null, ask: { title: string }) {
    this.asked.push(ask);
    return [this.picks.shift() ?? null].flat()[0] ?? null;
  }
}
