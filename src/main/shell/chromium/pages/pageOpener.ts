import { createQueue } from '../../../../shared/queue';
import { type BrowserProcess, forbiddenByPolicy } from '../browser/browserProcess';
import { admitPages, installApp, isInstalled, openInWindows } from '../browser/prepareBrowser';
import { removeStrayIcons } from '../desktop/strayIcons';
import type { WindowArranger } from '../desktop/windowArranger';
import { unattended } from '../protocol/unattended';
import { AppWindow } from './appWindow';
import { BrowserPage } from './browserPage';
import { expectFirstPage, type FirstPage } from './firstPage';
import type { Door } from './pagePort';
import type { PageServer } from './pageServer';

/** In ms. */
const LONGEST_CATCH = 5000;
/** In ms. For the browser's first window, on a computer that is just being started itself. */
const LONGEST_START = 60_000;

/** Opens pages of the installed app, each in a window of its own, which the arranger hides at once. */
export class PageOpener {
  /** Pages open one after the other, so that a new window of the screen belongs to the page being opened. */
  readonly #inTurn = createQueue();
  readonly #pages = new Set<string>();
  #first: FirstPage | null;

  constructor(
    readonly process: BrowserProcess,
    /** Null where windows can't be hidden. */
    readonly arranging: Promise<WindowArranger | null>,
    readonly server: PageServer,
    readonly patience: number,
    /** Behind which the browser opens a first page by itself. */
    door: Door | null,
  ) {
    const { browser } = process.connection;
    const first = door && expectFirstPage(door, this.#catchNext(LONGEST_START));
    this.#first = first;
    // A page that opens by itself, as a link clicked with Ctrl does, is none of the program's.
    browser.on('Target.targetCreated', ({ targetInfo: { targetId, type, url } }) => {
      if (type !== 'page' || first?.meet(targetId, url)) return;
      unattended(this.#inTurn(() => this.#pages.has(targetId) || browser.tell('Target.closeTarget', { targetId })));
    });
  }

  /** The address is asked for when the page's turn has come. */
  open(address: () => string) {
    return this.#inTurn(async () => {
      const { browser } = this.process.connection;
      // The user can uninstall the app at any time, from the browser's menu or the system's settings.
      if (!(await isInstalled(browser, this.server.origin))) {
        await admitPages(this.process, this.server);
        await installApp(browser, this.server.origin);
        unattended(removeStrayIcons(this.process.profile));
      }
      const { caught, session, id } = (await this.#takeFirst(address)) ?? (await this.#launch(address()));
      this.#pages.add(id);
      session.onEnded(() => this.#pages.delete(id));
      const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId: id });
      const window = new AppWindow(browser, windowId, await this.arranging, (await caught) ?? null);
      const page = new BrowserPage(session, id, window, this.patience);
      page.titleBarGone.on(() => unattended(this.#inTurn(() => this.#takeBack(page))));
      return page;
    });
  }

  /** The browser's menu can open a page among the browser's own tabs, where it goes on as it is. */
  async #takeBack(page: BrowserPage) {
    const { browser } = this.process.connection;
    const { id: targetId, session, window } = page;
    const windowNow = async () => (await browser.send('Browser.getWindowForTarget', { targetId })).windowId;
    if ((await windowNow()) === window.id) return;
    const caught = this.#catchNext();
    await session.send('PWA.openCurrentPageInApp', { manifestId: `${this.server.origin}/` });
    window.id = await windowNow();
    window.handle = (await caught) ?? null;
    page.cameBack.emit();
  }

  /** Undefined where windows can't be hidden, null if none comes. */
  async #catchNext(limitMs = LONGEST_CATCH) {
    return (await this.arranging)?.catchNext(this.process.id, limitMs);
  }

  /** Null once it has been taken, and where none has come as it should. */
  async #takeFirst(address: () => string) {
    const first = this.#first;
    this.#first = null;
    if (!first) return null;
    const { browser } = this.process.connection;
    const arrived = await first.arrival();
    if (!arrived) {
      // Another takes its place.
      unattended(first.came.then(targetId => targetId && browser.tell('Target.closeTarget', { targetId })));
      return null;
    }
    first.leadTo(address());
    unattended(openInWindows(browser, this.server.origin));
    const { id, handle } = arrived;
    return { caught: handle, session: await this.#attach(id), id };
  }

  async #launch(url: string) {
    const { connection } = this.process;
    const { browser } = connection;
    const manifestId = `${this.server.origin}/`;
    unattended(openInWindows(browser, this.server.origin));
    const caught = this.#catchNext();
    const { targetId } = await browser.send('PWA.launch', { manifestId, url });
    const tab = await this.#attach(targetId);
    const attached = tab.next('Target.attachedToTarget');
    tab.tell('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true });
    const page = await attached;
    return { caught, session: connection.session(page.sessionId), id: page.targetInfo.targetId };
  }

  async #attach(targetId: string) {
    const { connection } = this.process;
    const { sessionId } = await connection.browser
      .send('Target.attachToTarget', { targetId, flatten: true })
      .catch((cause: Error) => {
        throw /Not allowed/.test(cause.message) ? new Error(forbiddenByPolicy(), { cause }) : cause;
      });
    return connection.session(sessionId);
  }
}
