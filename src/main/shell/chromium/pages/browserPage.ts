import { Signal } from '../../../../shared/signal';
import type { Point } from '../../shell';
import { callStackReader } from '../health/callStack';
import { watchResponsiveness } from '../health/responsiveness';
import { evaluate } from '../protocol/evaluate';
import type { Session } from '../protocol/protocol';
import { unattended } from '../protocol/unattended';
import type { AppWindow } from './appWindow';
import { answerLeaving } from './leaving';
import { BINDING, colorNumber, PAGE_SCRIPT, type PageNews, WORLD } from './pageScript';

/** A page in an app window of its own. When its process has ended, it can be loaded again in the same place. */
export class BrowserPage {
  readonly loaded = new Signal<[url: string]>();
  readonly loadFailed = new Signal<[reason: string]>();
  readonly gone = new Signal<[reason: string, code: number]>();
  readonly unresponsive = new Signal();
  readonly responsive = new Signal();
  readonly closeAsked = new Signal();
  readonly closed = new Signal();
  readonly resized = new Signal();
  /** The page fills the screen, or its user has had the browser open it among its own tabs. */
  readonly titleBarGone = new Signal();
  /** The page is back from there, in another window. */
  readonly cameBack = new Signal();
  readonly news = new Signal<[news: PageNews]>();
  readonly callStack: (limitMs: number) => Promise<string>;
  /** Loads that the browser has not begun to show. */
  #loading = 0;
  /** The address whose load has been told. */
  #told = '';
  #failure = 'net::ERR_FAILED';
  #state: 'runs' | 'hangs' | 'gone' = 'runs';

  constructor(
    readonly session: Session,
    /** Of its target and of its main frame alike. */
    readonly id: string,
    readonly window: AppWindow,
    /** In ms. A page that answers nothing for longer is unresponsive. */
    patience: number,
  ) {
    this.callStack = callStackReader(session);
    answerLeaving(session, id, { isLoading: () => this.#loading > 0, onCloseAsked: () => this.closeAsked.emit() });
    session.onEnded(() => this.closed.emit());
    session.on('Page.frameResized', () => this.resized.emit());
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id === id) this.#allowQuestions();
    });
    session.on('Page.loadEventFired', () => unattended(this.#tellLoaded()));
    session.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name !== BINDING) return;
      const news = JSON.parse(payload) as PageNews;
      if (news.has !== 'titleBar') return this.news.emit(news);
      window.coverMenus(news.bar && { ...news.bar, color: colorNumber(news.bar.color) });
      if (!news.bar) this.titleBarGone.emit();
    });
    const off = window.browser.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
      if (targetId !== id) return;
      this.#state = 'gone';
      this.gone.emit(status, errorCode);
    });
    session.onEnded(off);
    session.onEnded(window.onTitleBarRightClicked(at => this.#rightClick(at)));
    unattended(watchResponsiveness(session, patience, responds => this.#tellResponds(responds)));
  }

  /** Starts the events. The page may have loaded before. */
  async listen() {
    const { session } = this;
    session.tell('Page.enable');
    // Enabled only once the page hangs, the debugger would never answer.
    session.tell('Debugger.enable');
    session.tell('Runtime.enable');
    session.tell('Runtime.addBinding', { name: BINDING, executionContextName: WORLD });
    session.tell('Page.addScriptToEvaluateOnNewDocument', {
      source: PAGE_SCRIPT,
      worldName: WORLD,
      runImmediately: true,
    });
    this.#allowQuestions();
    await this.#tellLoaded();
  }

  async load(url: string) {
    this.#loading++;
    this.#told = '';
    try {
      const { errorText } = await this.session.send('Page.navigate', { url });
      if (errorText) this.#failure = errorText;
      this.#state = 'runs';
    } finally {
      this.#loading--;
    }
  }

  kill() {
    this.session.tell('Page.crash');
  }

  close() {
    this.window.browser.tell('Target.closeTarget', { targetId: this.id });
  }

  #rightClick(at: Point) {
    for (const type of ['mousePressed', 'mouseReleased'] as const) {
      this.session.tell('Input.dispatchMouseEvent', { type, ...at, button: 'right', clickCount: 1 });
    }
  }

  /** The browser asks before it leaves a page only where the user has done something. */
  #allowQuestions() {
    unattended(evaluate(this.session, { expression: '0', userGesture: true }));
  }

  async #tellLoaded() {
    const expression = 'document.readyState === "complete" && location.href';
    const { value: url } = await evaluate(this.session, { expression });
    if (typeof url !== 'string' || url === this.#told) return;
    this.#told = url;
    if (url.startsWith('chrome-error:')) this.loadFailed.emit(this.#failure);
    else this.loaded.emit(url);
  }

  #tellResponds(responds: boolean) {
    // The user can close a page that hangs: whenever the debugger interrupts it, the browser's question gets through.
    if (!responds && this.#state === 'hangs') void this.callStack(0);
    if (this.#state === (responds ? 'hangs' : 'runs')) {
      this.#state = responds ? 'runs' : 'hangs';
      (responds ? this.responsive : this.unresponsive).emit();
    }
  }
}
