import { join } from 'node:path';
import { shellPageMembers } from '../../../bridge/shellPage';
import { Signal } from '../../../shared/signal';
import { t } from '../../i18n';
import { serve } from '../serve';
import type { Dialogs, NewWindow, PageHandler, Screen, Shell, View } from '../shell';
import { dumpFolderOf } from './browser/browserProcess';
import { engineFacts } from './browser/engineFacts';
import { findBrowser } from './browser/findBrowser';
import { type RunningBrowser, runBrowser } from './browser/runningBrowser';
import type { StartedAhead } from './browser/startAhead';
import { ChromiumView, type ColorScheme } from './chromiumView';
import { type Attention, ChromiumWindow } from './chromiumWindow';
import { watchGraphics } from './health/graphicsWatch';
import type { BrowserPage } from './pages/browserPage';
import { type PageServer, type ServedFiles, startPageServer } from './pages/pageServer';
import { TargetGone } from './protocol/protocol';
import { unattended } from './protocol/unattended';
import { createWebPrinter } from './webPrinting/webPrinter';

export interface ShellOptions {
  ahead: StartedAhead;
  /** The program's profile folder. */
  profile: string;
  pages: ServedFiles;
  dialogs(desk: Omit<Shell, 'dialogs'>): Dialogs;
  /** In ms. A page that answers nothing for longer is unresponsive. */
  patience?: number;
  /** In ms. Without a page for so long, the browser ends until the next one. */
  restAfter?: number;
}

/** Empty but for the time in which pages of others are printed. */
const PRINTED_PAGES = 'pages web';
/** As long as browsers wait: on a busy computer a page is silent for some seconds, and one without a document would be ended. */
const PATIENCE = 15_000;
/** Who has closed a window often opens the next one right away. */
const REST_AFTER = 20_000;

/** The desktop over an installed Chromium, driven through its debugging protocol. */
export async function startShell({ ahead, patience = PATIENCE, ...options }: ShellOptions) {
  const { launch } = ahead;
  const server = startPageServer(options.pages, ahead.port);
  let { first } = ahead;
  function start() {
    const begun = first;
    first = undefined;
    return runBrowser(launch, server, patience, begun);
  }
  const shell = new ChromiumShell(server, {
    start,
    printer: createWebPrinter(findBrowser(process.env), join(options.profile, PRINTED_PAGES)),
    dumpFolder: dumpFolderOf(launch.profile),
    watchesGraphics: launch.acceleration,
    restAfter: options.restAfter ?? REST_AFTER,
    dialogs: options.dialogs,
  });
  async function openFirst() {
    try {
      await shell.openSpare();
    } catch (failure) {
      await shell.stop();
      throw failure;
    }
  }
  return {
    shell: shell as Shell,
    /** Fails when the browser can't start, or opens no page. Windows can be made meanwhile. */
    firstPage: first ? openFirst() : Promise.resolve(),
  };
}

interface ShellParts extends Pick<ShellOptions, 'dialogs'> {
  start(): Promise<RunningBrowser>;
  printer: ReturnType<typeof createWebPrinter>;
  dumpFolder: string;
  watchesGraphics: boolean;
  restAfter: number;
}

interface Spare {
  page: Promise<BrowserPage>;
  /** The address of the view which takes the page before the browser has opened it. */
  address(): string;
}

class ChromiumShell implements Shell {
  readonly dialogs: Dialogs;
  /** Undefined until the first page has told. */
  #hidesWindows: boolean | undefined;
  readonly #handlers = new Map<string, PageHandler>();
  readonly #views = new Set<ChromiumView>();
  readonly #windows = new Set<ChromiumWindow>();
  readonly #attention: Attention = { window: null, pointer: { x: 0, y: 0 } };
  /** A page opened ahead for the next view, so that the start need not wait for the core. */
  #spare: Spare | null = null;
  #madeViews = 0;
  #madeWindows = 0;
  #colorScheme: ColorScheme = 'system';
  #stopping: Promise<void> | null = null;
  /** None while no page needs it. */
  #browser: Promise<RunningBrowser> | null = null;
  #running: RunningBrowser | null = null;
  /** Until then the last browser holds its profile. */
  #browserEnded: Promise<unknown> = Promise.resolve();
  #resting: NodeJS.Timeout | undefined;
  /** The browser has ended under its windows, and no other one has started. */
  #isLost = false;
  readonly #pageGone = new Signal<[view: View, reason: string, code: number]>();
  readonly #graphicsGone = new Signal<[clean: boolean]>();
  readonly #lost = new Signal<[reason: string]>();
  readonly #windowsChanged = new Signal<[count: number]>();
  readonly onPageGone = this.#pageGone.on;
  readonly onGraphicsGone = this.#graphicsGone.on;
  readonly onLost = this.#lost.on;
  readonly onWindowsChanged = this.#windowsChanged.on;

  constructor(
    readonly server: PageServer,
    readonly parts: ShellParts,
  ) {
    serve(this, shellPageMembers, {
      droppedPaths: ({ view }, count) => (view as ChromiumView).droppedPaths(count),
      takeScreen: ({ view }) => (view as ChromiumView).takeScreen(),
      editMenuAsked: ({ view }, target) => (view as ChromiumView).editMenuAsked(target),
      menuChosen: ({ view }, position) => (view as ChromiumView).menuChosen(position),
    });
    this.dialogs = parts.dialogs(this);
  }

  get ending() {
    return this.#stopping !== null || this.#isLost;
  }

  get hidesWindows() {
    return this.#hidesWindows ?? false;
  }

  get dumpFolder() {
    return this.parts.dumpFolder;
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
    if (!spare) return this.#open(address);
    spare.address = address;
    return spare.page;
  }

  openSpare() {
    this.#spare ??= this.#openAhead();
    return this.#spare.page;
  }

  #openAhead() {
    const spare: Spare = {
      address: () => `${this.server.origin}/blank.html`,
      page: this.#open(() => spare.address()),
    };
    const forget = () => {
      if (this.#spare === spare) this.#spare = null;
    };
    spare.page.then(page => page.closed.on(forget), forget);
    return spare;
  }

  async #open(address: () => string) {
    const { opener } = await this.#run();
    const page = await opener.open(address);
    this.#hidesWindows ??= page.window.handle !== null;
    return page;
  }

  #run() {
    this.#browser ??= this.#start();
    return this.#browser;
  }

  async #start() {
    await this.#browserEnded;
    if (this.#stopping) throw new TargetGone('the program ends');
    const running = await this.parts.start().catch(failure => {
      this.#browser = null;
      this.#lose(failure.message);
      throw failure;
    });
    this.#isLost = false;
    this.#running = running;
    const { connection, arranger } = running;
    connection.onClosed(() => {
      if (this.#running !== running) return;
      this.#forgetBrowser();
      arranger?.close();
      this.#lose(t('Ostrel PDF s’est arrêté : ses fenêtres se sont fermées.'));
    });
    arranger?.onMoved(handle => {
      for (const window of this.#windows) if (window.handle() === String(handle)) window.follow();
    });
    if (this.parts.watchesGraphics) {
      unattended(watchGraphics(connection.browser, () => this.#graphicsGone.emit(false)));
    }
    return running;
  }

  #forgetBrowser() {
    this.#browser = null;
    this.#running = null;
    this.#spare = null;
  }

  /** A browser that nobody sees is not missed: the next page has another one. */
  #lose(reason: string) {
    if (this.#stopping || !this.#windows.size) return;
    this.#isLost = true;
    this.#lost.emit(reason);
  }

  #restSoon() {
    clearTimeout(this.#resting);
    if (this.#views.size || this.#stopping) return;
    this.#resting = setTimeout(() => unattended(this.#rest()), this.parts.restAfter).unref();
  }

  async #rest() {
    const running = this.#running;
    await running?.prints.idle();
    if (!running || running !== this.#running || this.#views.size || this.#stopping) return;
    this.#forgetBrowser();
    this.#browserEnded = running.stop();
    await this.#browserEnded;
  }

  createView() {
    clearTimeout(this.#resting);
    const view = new ChromiumView(++this.#madeViews, this);
    this.#views.add(view);
    view.onGone((reason, code) => this.#pageGone.emit(view, reason, code));
    view.onClosed(() => {
      this.#views.delete(view);
      this.#restSoon();
    });
    if (this.#colorScheme !== 'system') view.setColorScheme(this.#colorScheme);
    return view;
  }

  createWindow(ask: NewWindow) {
    const window = new ChromiumWindow(++this.#madeWindows, ask, this.#attention);
    this.#windows.add(window);
    this.#windowsChanged.emit(this.#windows.size);
    window.onClosed(() => {
      this.#windows.delete(window);
      this.#windowsChanged.emit(this.#windows.size);
    });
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

  get focusedWindow() {
    return this.#attention.window;
  }

  async pointer() {
    const arranger = this.#running?.arranger;
    if (arranger?.pointer) return arranger.pointer();
    // What the page has just told of the pointer comes before its answer.
    const { session } = await this.#anyPage();
    await session.send('Runtime.evaluate', { expression: '0' });
    return this.#attention.pointer;
  }

  setColorScheme(scheme: ColorScheme) {
    this.#colorScheme = scheme;
    for (const view of this.#views) view.setColorScheme(scheme);
  }

  /** What pages have printed, which goes on without them. */
  get prints() {
    return this.#running?.prints ?? NO_PRINTS;
  }

  printEnded() {
    return this.prints.ended();
  }

  get printWebPage() {
    return this.parts.printer.printWebPage;
  }

  async engine() {
    return engineFacts((await this.#run()).connection.browser);
  }

  stop() {
    this.#stopping ??= (async () => {
      clearTimeout(this.#resting);
      await this.prints.idle();
      const browser = this.#browser?.then(running => running.stop()).catch(() => {});
      await Promise.all([browser, this.#browserEnded, this.parts.printer.stop()]);
      await this.server.stop();
    })();
    return this.#stopping;
  }

  #anyPage() {
    const [view] = this.#views;
    if (view) return view.page;
    const spare = this.openSpare();
    this.#restSoon();
    return spare;
  }
}

const NO_PRINTS = { ended: async () => false, idle: async () => {} };
