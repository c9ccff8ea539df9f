import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { shellPageMembers } from '../../../bridge/shellPage';
import { Signal } from '../../../shared/signal';
import { serve } from '../serve';
import type { Dialogs, NewWindow, PageHandler, Screen, Shell, View } from '../shell';
import { type BrowserLaunch, browserArguments } from './browserArguments';
import type { BrowserPage } from './browserPage';
import { type BrowserProcess, dumpFolderOf, startBrowser } from './browserProcess';
import { ChromiumView, type ColorScheme } from './chromiumView';
import { type Attention, ChromiumWindow } from './chromiumWindow';
import { engineFacts } from './engineFacts';
import { findBrowser } from './findBrowser';
import { watchGraphics } from './graphicsWatch';
import { PageOpener } from './pageOpener';
import { type PageServer, type ServedFiles, startPageServer } from './pageServer';
import { prepareBrowser } from './prepareBrowser';
import { watchPrints } from './printWatch';
import { removeStrayIcons } from './strayIcons';
import { unattended } from './unattended';
import { createWebPrinter } from './webPrinter';
import type { WindowArranger } from './windowArranger';
import { connectWindows } from './windowsArranger';
import { connectX11 } from './x11Arranger';

export interface ShellOptions {
  /** The program's profile folder. The browser's own profile is a folder in it. */
  profile: string;
  pages: ServedFiles;
  dialogs(desk: Omit<Shell, 'dialogs'>): Dialogs;
  /** Shows nothing on any screen. */
  headless?: boolean;
  /** Opens the browser's debugging port: `DevToolsActivePort` in its profile then names it. */
  debuggingPort?: boolean;
  /** False keeps the graphics card out of the drawing. */
  acceleration?: boolean;
  /** In ms. A page that answers nothing for longer is unresponsive. */
  patience?: number;
}

const BROWSER_PROFILE = 'navigateur';
/** Empty but for the time in which pages of others are printed. */
const PRINTED_PAGES = 'pages web';
const PATIENCE = 5000;
/** In ms. Whoever starts the program has the disk for himself. */
const TIDY_AFTER = 10_000;

/** The desktop over an installed Chromium, driven through its debugging protocol. */
export async function startShell(options: ShellOptions): Promise<Shell> {
  const { headless = false, debuggingPort = false, acceleration = true, patience = PATIENCE } = options;
  const path = findBrowser(process.env);
  const server = await startPageServer(options.pages);
  const launch = {
    profile: join(options.profile, BROWSER_PROFILE),
    headless,
    debuggingPort,
    acceleration,
    port: server.port,
    host: new URL(server.origin).host,
  };
  const arranging = headless ? null : connectArranger();
  let browser: BrowserProcess | null = null;
  try {
    if (!headless && !existsSync(launch.profile)) await installUnseen(path, launch, server);
    browser = await launchBrowser(path, launch);
    await prepareBrowser(browser, server);
    const arranger = await arranging;
    const opener = new PageOpener(browser, arranger, server, patience);
    const printer = createWebPrinter(path, join(options.profile, PRINTED_PAGES));
    const dumpFolder = dumpFolderOf(launch.profile);
    const shell = new ChromiumShell(browser, server, arranger, opener, printer, dumpFolder, options.dialogs);
    const { window } = await shell.openSpare();
    shell.hidesWindows = window.handle !== null;
    if (acceleration) shell.watchGraphics();
    if (!headless) setTimeout(() => unattended(removeStrayIcons(launch.profile)), TIDY_AFTER).unref();
    return shell;
  } catch (failure) {
    await browser?.stop();
    (await arranging)?.close();
    await server.stop();
    throw failure;
  }
}

const launchBrowser = (path: string, launch: BrowserLaunch) =>
  startBrowser(path, { profile: launch.profile, homeless: launch.headless }, browserArguments(launch));

/** The first time. Without a screen the browser leaves no icons in the user's home. */
async function installUnseen(path: string, launch: BrowserLaunch, server: PageServer) {
  const browser = await launchBrowser(path, { ...launch, headless: true, debuggingPort: false });
  try {
    await prepareBrowser(browser, server);
  } finally {
    await browser.stop();
  }
}

/** Null where windows can't be hidden. */
async function connectArranger() {
  if (process.platform === 'win32') return connectWindows().catch(() => null);
  const display = process.env.DISPLAY;
  return display ? connectX11(display).catch(() => null) : null;
}

class ChromiumShell implements Shell {
  readonly dialogs: Dialogs;
  hidesWindows = false;
  readonly #handlers = new Map<string, PageHandler>();
  readonly #views = new Set<ChromiumView>();
  readonly #windows = new Set<ChromiumWindow>();
  readonly #attention: Attention = { window: null, pointer: { x: 0, y: 0 } };
  /** A page opened ahead for the next view, so that the start need not wait for the core. */
  #spare: Promise<BrowserPage> | null = null;
  #madeViews = 0;
  #madeWindows = 0;
  #colorScheme: ColorScheme = 'system';
  #stopping: Promise<void> | null = null;
  readonly prints: ReturnType<typeof watchPrints>;
  readonly #pageGone = new Signal<[view: View, reason: string, code: number]>();
  readonly #graphicsGone = new Signal<[clean: boolean]>();
  readonly #lost = new Signal();
  readonly onPageGone = this.#pageGone.on;
  readonly onGraphicsGone = this.#graphicsGone.on;
  readonly onLost = this.#lost.on;

  constructor(
    readonly browser: BrowserProcess,
    readonly server: PageServer,
    readonly arranger: WindowArranger | null,
    readonly opener: PageOpener,
    readonly printer: ReturnType<typeof createWebPrinter>,
    readonly dumpFolder: string,
    createDialogs: ShellOptions['dialogs'],
  ) {
    this.prints = watchPrints(browser.connection.browser);
    browser.connection.onClosed(() => {
      if (!this.#stopping) this.#lost.emit();
    });
    arranger?.onMoved(handle => {
      for (const window of this.#windows) if (window.handle() === String(handle)) window.follow();
    });
    serve(this, shellPageMembers, {
      droppedPaths: ({ view }, count) => (view as ChromiumView).droppedPaths(count),
      editMenuAsked: ({ view }, target) => (view as ChromiumView).editMenuAsked(target),
      menuChosen: ({ view }, position) => (view as ChromiumView).menuChosen(position),
    });
    this.dialogs = createDialogs(this);
  }

  get ending() {
    return this.#stopping !== null || this.browser.connection.browser.ended;
  }

  handle(name: string, handler: PageHandler) {
    this.#handlers.set(name, handler);
  }

  answer(from: View, name: string, signal: AbortSignal, values: unknown[]) {
    const handler = this.#handlers.get(name);
    if (!handler) throw new Error(`Nobody answers « ${name} ».`);
    return handler(from, signal, ...values);
  }

  openPage(address: () => string) {
    const spare = this.#spare;
    this.#spare = null;
    return spare ?? this.opener.open(address);
  }

  openSpare() {
    this.#spare ??= this.#openAhead();
    return this.#spare;
  }

  #openAhead() {
    const opening = this.opener.open(() => `${this.server.origin}/blank.html`);
    const forget = () => {
      if (this.#spare === opening) this.#spare = null;
    };
    opening.then(page => page.closed.on(forget), forget);
    return opening;
  }

  createView() {
    const view = new ChromiumView(++this.#madeViews, this);
    this.#views.add(view);
    view.onGone((reason, code) => this.#pageGone.emit(view, reason, code));
    view.onClosed(() => this.#views.delete(view));
    if (this.#colorScheme !== 'system') view.setColorScheme(this.#colorScheme);
    return view;
  }

  createWindow(ask: NewWindow) {
    const window = new ChromiumWindow(++this.#madeWindows, ask, this.#attention);
    this.#windows.add(window);
    window.onClosed(() => this.#windows.delete(window));
    return window;
  }

  async screens() {
    const { session } = await this.#anyPage();
    const { screenInfos } = await session.send('Emulation.getScreenInfos');
    return screenInfos.map(
      (screen): Screen => ({
        bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
        workArea: { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight },
        primary: screen.isPrimary,
        scale: screen.devicePixelRatio,
      }),
    );
  }

  async pointer() {
    if (this.arranger?.pointer) return this.arranger.pointer();
    // What the page has just told of the pointer comes before its answer.
    const { session } = await this.#anyPage();
    await session.send('Runtime.evaluate', { expression: '0' });
    return this.#attention.pointer;
  }

  setColorScheme(scheme: ColorScheme) {
    this.#colorScheme = scheme;
    for (const view of this.#views) view.setColorScheme(scheme);
  }

  printEnded() {
    return this.prints.ended();
  }

  get printWebPage() {
    return this.printer.printWebPage;
  }

  engine() {
    return engineFacts(this.browser.connection.browser);
  }

  watchGraphics() {
    unattended(watchGraphics(this.browser.connection.browser, () => this.#graphicsGone.emit(false)));
  }

  stop() {
    this.#stopping ??= (async () => {
      await this.prints.idle();
      await Promise.all([this.browser.stop(), this.printer.stop()]);
      this.arranger?.close();
      await this.server.stop();
    })();
    return this.#stopping;
  }

  #anyPage() {
    const [view] = this.#views;
    return view?.page ?? this.openSpare();
  }
}
