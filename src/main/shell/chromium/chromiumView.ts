import { setTimeout as delay } from 'node:timers/promises';
import { LANGUAGE_KEY, VIEW_KEY } from '../../../bridge/line';
import type { MenuLine } from '../../../bridge/shellPage';
import { Signal } from '../../../shared/signal';
import { settledLanguage } from '../../i18n';
import type { EditAction, EditTarget, MenuItem, Point, ProcessUse, Rect, Shell, Size, View } from '../shell';
import type { ChromiumWindow } from './chromiumWindow';
import { processUseReader } from './health/processUse';
import type { BrowserPage } from './pages/browserPage';
import { Mailbox } from './pages/mailbox';
import type { PageServer } from './pages/pageServer';
import { evaluate } from './protocol/evaluate';
import type { Session } from './protocol/protocol';
import { unattended } from './protocol/unattended';

export type ColorScheme = Parameters<Shell['setColorScheme']>[0];

/** Two frames after its window has come to this width. */
const drawnAt = (width: number) => `new Promise(done => {
  const look = () => requestAnimationFrame(outerWidth < ${width - 2} ? look : () => requestAnimationFrame(done));
  look();
})`;
/** In ms. */
const LONGEST_PAINTING = 1000;
const MOST_DROPPED_FILES = 10_000;

export interface ViewHost {
  readonly server: PageServer;
  readonly prints: { idle(): Promise<unknown> };
  /** The address is asked for as late as possible. */
  openPage(address: () => string): Promise<BrowserPage>;
  /** Answers what a page asks of the core. */
  answer(from: View, name: string, signal: AbortSignal, values: unknown[]): unknown;
}

/** Of a screen that folds. Nothing of ours looks for one. */
const HINGE = { orientation: 'vertical', offset: 1, maskLength: 0 } as const;

/** Its page opens in the background. Whatever is asked of the view meanwhile waits, in order. */
export class ChromiumView implements View {
  alive = true;
  address = '';
  window: ChromiumWindow | null = null;
  /** Settled once the window that showed this view has let it go. */
  released: Promise<unknown> = Promise.resolve();
  readonly page: Promise<BrowserPage>;
  readonly #mailbox: Mailbox;
  #open: BrowserPage | null = null;
  #processUse: (() => Promise<ProcessUse | null>) | null = null;
  /** Of the latest load. */
  #url: string;
  #menu: readonly MenuItem[] = [];
  #title: string | null = null;
  #colors: readonly [background: string, text: string] | null = null;

  readonly #loaded = new Signal();
  readonly #loadFailed = new Signal<[reason: string]>();
  readonly #gone = new Signal<[reason: string, code: number]>();
  readonly #unresponsive = new Signal();
  readonly #responsive = new Signal();
  readonly #editMenu = new Signal<[target: EditTarget]>();
  readonly #closed = new Signal();
  readonly onLoaded = this.#loaded.on;
  readonly onLoadFailed = this.#loadFailed.on;
  readonly onGone = this.#gone.on;
  readonly onUnresponsive = this.#unresponsive.on;
  readonly onResponsive = this.#responsive.on;
  readonly onEditMenu = this.#editMenu.on;
  readonly onClosed = this.#closed.on;

  constructor(
    readonly id: number,
    readonly host: ViewHost,
  ) {
    this.#mailbox = new Mailbox(
      host.server,
      (name, signal, values) => host.answer(this, name, signal, values),
      () => this.#tellColors(),
    );
    this.#url = `${host.server.origin}/blank.html`;
    let launched = '';
    this.page = host.openPage(() => {
      launched = this.#url;
      return launched;
    });
    // A browser that has ended opens no page any more.
    this.page.catch(() => this.#lost());
    unattended(
      this.page.then(page => {
        this.#follow(page);
        return Promise.all([page.listen(), this.#url !== launched && page.load(this.#url)]);
      }),
    );
  }

  load(page: string, query: Readonly<Record<string, string>> = {}) {
    if (!this.alive) return;
    const parameters = new URLSearchParams(query);
    this.address = parameters.size ? `${page}?${parameters}` : page;
    const language = settledLanguage();
    if (language) parameters.set(LANGUAGE_KEY, language);
    parameters.set(VIEW_KEY, this.#mailbox.admitNext());
    this.#url = new URL(`${page}.html?${parameters}`, this.host.server.origin).href;
    // A page that is still opening takes the address of the latest load by itself.
    if (this.#open) unattended(this.#open.load(this.#url));
  }

  tell(name: string, ...values: unknown[]) {
    if (this.alive) this.#mailbox.tell(name, values);
  }

  popUpMenu(items: readonly MenuItem[]) {
    this.#menu = items;
    const lines = items.map(
      (item): MenuLine =>
        item === 'separator' ? { enabled: false } : { label: item.label, enabled: item.enabled ?? true },
    );
    if (this.#mailbox.listens) this.tell('popUpMenu', lines);
  }

  menuChosen(position: number) {
    const item = this.#menu[position];
    this.#menu = [];
    if (item && item !== 'separator') item.run();
  }

  editMenuAsked(asked: unknown) {
    const target = Object(asked) as Partial<EditTarget>;
    const is = (answer: keyof EditTarget) => target.editable === true && target[answer] === true;
    this.#editMenu.emit({
      x: Number(target.x),
      y: Number(target.y),
      editable: is('editable'),
      canUndo: is('canUndo'),
      canCut: is('canCut'),
      canCopy: is('canCopy'),
      canPaste: is('canPaste'),
    });
  }

  /** Of the files that the page holds in `droppedFiles`; empty for one that lies on no disk. */
  async droppedPaths(count: number) {
    const { session } = await this.page;
    const pathOf = async (index: number) => {
      const { result } = await session.send('Runtime.evaluate', { expression: `droppedFiles[${index}]` });
      if (!result.objectId) return '';
      return (await session.send('DOM.getFileInfo', { objectId: result.objectId })).path;
    };
    return Promise.all(Array.from({ length: Math.min(count, MOST_DROPPED_FILES) }, (_, index) => pathOf(index)));
  }

  /** As if the user had just pressed a key. */
  async takeScreen() {
    const { session } = await this.page;
    const expression = 'Element.prototype.requestFullscreen.call(document.documentElement)';
    await evaluate(session, { expression, userGesture: true, awaitPromise: true });
  }

  edit(action: EditAction) {
    this.whenOpen(page => page.session.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [action] }));
  }

  processUse = async () => this.#processUse?.().catch(() => null) ?? null;

  callStack = async (limitMs: number) => this.#open?.callStack(limitMs) ?? '';

  kill() {
    this.whenOpen(page => page.kill());
  }

  close() {
    if (!this.alive) return;
    this.#end();
    // Until then its window stands in for the next one to be shown. What it has printed goes on without being seen.
    this.whenOpen(async page => {
      await this.released;
      await this.host.prints.idle();
      page.close();
    });
  }

  setColors(background: string, text: string) {
    this.#colors = [background, text];
    if (this.#mailbox.listens) this.#tellColors();
  }

  setColorScheme(scheme: ColorScheme) {
    const features = scheme === 'system' ? [] : [{ name: 'prefers-color-scheme', value: scheme }];
    this.whenOpen(page => page.session.tell('Emulation.setEmulatedMedia', { features }));
  }

  setBlocked(blocked: boolean) {
    this.whenOpen(page => page.session.tell('Input.setIgnoreInputEvents', { ignore: blocked }));
  }

  /** Where the window can't be given a title, the page's own stands in the task bar. */
  setTitle(title: string) {
    this.#title = title;
    this.#writeTitle();
  }

  /** Waits until the page has drawn itself in a window as wide as this, or for a page that hangs, not long. */
  async painted(width = 0) {
    const { session } = await this.page;
    const drawn = evaluate(session, { expression: drawnAt(width), awaitPromise: true });
    // A page that has crashed is shown too.
    await Promise.race([drawn.catch(() => {}), delay(LONGEST_PAINTING)]);
  }

  /** As if its window had this size already; null for the size that it has. */
  layOut(size: Size | null) {
    this.whenOpen(({ session }) => {
      if (!size) return this.#layOutAsIs(session);
      const { width, height } = size;
      // Without the last one, the page would take on its former size in the end.
      const asUsual = { deviceScaleFactor: 0, mobile: false, dontSetVisibleSize: true } as const;
      session.tell('Emulation.setDeviceMetricsOverride', { width, height, ...asUsual });
    });
  }

  /**
   * Where its title bar ends the page has not heard meanwhile: it would leave the browser's menu uncovered. With the
   * next news of any kind it hears all that is so.
   */
  async #layOutAsIs(session: Session) {
    await session.send('Emulation.clearDeviceMetricsOverride');
    // On a busy computer the window comes to its size after the first news.
    for (const wait of [0, 500, 3000]) {
      await delay(wait, undefined, { ref: false });
      await this.painted();
      await session.send('Emulation.setDisplayFeaturesOverride', { features: [HINGE] });
      await session.send('Emulation.clearDisplayFeaturesOverride');
    }
  }

  /** Of a maximised window whose normal place has this corner. */
  async roomAt({ x, y }: Point): Promise<Rect | null> {
    const { session } = await this.page;
    const { screenInfos } = await session.send('Emulation.getScreenInfos');
    const screen = screenInfos.find(
      ({ left, top, width, height }) => x >= left && x < left + width && y >= top && y < top + height,
    );
    if (!screen) return null;
    return { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight };
  }

  /** Null while the page opens and while another window still shows it. */
  appWindowFor(taker: object) {
    const window = this.#open?.window;
    return window && (window.holder ?? taker) === taker ? window : null;
  }

  whenOpen(task: (page: BrowserPage) => unknown) {
    unattended(this.page.then(task));
  }

  #writeTitle() {
    const title = this.#title;
    if (title === null) return;
    this.whenOpen(({ session, window }) => {
      if (window.handle !== null) return;
      return evaluate(session, { expression: `document.title = ${JSON.stringify(title)}` });
    });
  }

  #tellColors() {
    if (this.#colors) this.tell('titleColors', ...this.#colors);
  }

  #follow(page: BrowserPage) {
    this.#open = page;
    this.#processUse = processUseReader(page);
    let hadGone = false;
    page.loaded.on(url => {
      if (url !== this.#url) return;
      this.#writeTitle();
      if (hadGone) this.window?.pageCameBack(this);
      hadGone = false;
      this.#loaded.emit();
    });
    page.loadFailed.on(reason => this.#loadFailed.emit(reason));
    page.gone.on((reason, code) => {
      hadGone = true;
      this.#gone.emit(reason, code);
    });
    page.unresponsive.on(() => this.#unresponsive.emit());
    page.responsive.on(() => this.#responsive.emit());
    page.closeAsked.on(() => this.window?.pageAskedClose());
    page.resized.on(() => this.window?.pageResized(this));
    page.cameBack.on(() => this.window?.pageMoved(this, page.window));
    page.news.on(news => this.window?.pageTold(this, news));
    page.closed.on(() => this.#lost());
  }

  #lost() {
    const { window } = this;
    if (!this.alive) return;
    this.#end();
    window?.pageLost();
  }

  #end() {
    this.alive = false;
    this.window?.remove(this);
    this.#mailbox.close();
    this.#closed.emit();
  }
}
